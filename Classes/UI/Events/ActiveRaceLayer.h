#pragma once

#include "Classes/Base/GameLayer.h"
#include "Classes/Extern/RowList.h"
#include "Classes/Requests/Activities.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// A race of a new server: its goals, and what each brings to those who are quick enough.
class CActiveRaceLayer : public CGameLayer {
 public:
  void show(GameNet::Race race);
  void updateLayer() override;

 private:
  GameNet::Race race_ = GameNet::LevelRace;
  Part<engine::Sprite> m_pSpriteTitle{this, "m_pSpriteTitle"};
  Part<engine::Label> m_pLabelTime{this, "m_pLabelTime"};
  Part<engine::Layer> list{this, "list"};
  engine::Ref<RowList> goals_;
};

}  // namespace Halvorn
