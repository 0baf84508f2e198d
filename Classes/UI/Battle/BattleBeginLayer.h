#pragma once

#include "Classes/Base/GameLayer.h"
#include "engine/Sprite.h"

namespace Halvorn {

// The page that announces the guided duel (see Classes/UI/Arena/GuidedDuel.h). The heads of the player's lead hero and
// of his opponent slide in. After a second, the battle page opens and plays the duel back.
class CBattleBeginLayer : public CGameLayer {
 public:
  void onEnter() override;
  void onExit() override;

 private:
  void slideHeadsIn();
  void showVersus();

  // The heads of the player's lead hero and of his opponent, each with a caption below it.
  Part<engine::Sprite> m_pMyIcon{this, "m_pMyIcon"};
  Part<engine::Sprite> m_pMyIconBottom{this, "m_pMyIconBottom"};
  Part<engine::Sprite> m_pRivalIcon{this, "m_pRivalIcon"};
  Part<engine::Sprite> m_pRivalIconBottom{this, "m_pRivalIconBottom"};

  // The word "versus" in the middle, and the rays behind it.
  Part<engine::Sprite> m_pVs{this, "m_pVs"};
  Part<engine::Sprite> m_pVsBg{this, "m_pVsBg"};
};

}  // namespace Halvorn
