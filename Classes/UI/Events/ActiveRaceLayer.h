#pragma once

#include "Classes/Base/GameLayer.h"
#include "Classes/Extern/RowList.h"
#include "Classes/Requests/Activities.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// A race, as a tab of the activity centre. A new server has two races, one for levels and one for combat power. Each
// has a list of goals, and only the first players who reach a goal can claim its rewards.
class CActiveRaceLayer : public CGameLayer {
 public:
  // Chooses the race. Called once, after the tab was created.
  void show(GameNet::Race race);
  void updateLayer() override;

 private:
  GameNet::Race race_ = GameNet::LevelRace;
  Part<engine::Sprite> m_pSpriteTitle{this, "m_pSpriteTitle"};
  Part<engine::Label> m_pLabelTime{this, "m_pLabelTime"};
  Part<engine::Layer> list{this, "list"};  // placeholder of `goals_`
  engine::Ref<RowList> goals_;             // null until the race is chosen
};

}  // namespace Halvorn
