#pragma once

#include "Classes/Base/GameLayer.h"
#include "engine/Sprite.h"

namespace Halvorn {

// The second before a guided fight: both emblems slide in, and the battle page plays the record that is ready.
class CBattleBeginLayer : public CGameLayer {
 public:
  void onEnter() override;
  void onExit() override;

 private:
  Part<engine::Sprite> m_pMyIcon{this, "m_pMyIcon"};
  Part<engine::Sprite> m_pMyIconBottom{this, "m_pMyIconBottom"};
  Part<engine::Sprite> m_pRivalIcon{this, "m_pRivalIcon"};
  Part<engine::Sprite> m_pRivalIconBottom{this, "m_pRivalIconBottom"};
  Part<engine::Sprite> m_pVsBg{this, "m_pVsBg"};
  Part<engine::Sprite> m_pVs{this, "m_pVs"};
};

}  // namespace Halvorn
