#pragma once

#include "Classes/UI/Events/BossPage.h"
#include "engine/Button.h"
#include "engine/Label.h"

namespace Halvorn {

// Screen that the player sees until the next world boss appears. It shows the remaining time, the next boss, and the
// player who has killed the last one. The player can sign up for automatic attacks here.
class CBossIntroLayer : public CBossPage {
 public:
  CBossIntroLayer();
  void updateLayer() override;

 private:
  void showAutomaticAttacks();

  Part<engine::Label> m_pTtfCountdown{this, "m_pTtfCountdown"};
  Part<engine::Label> m_pLastKiller{this, "m_pLastKiller"};

  // The next boss.
  Part<engine::Label> m_pBossName{this, "m_pBossName"};
  Part<engine::Label> m_pBossHp{this, "m_pBossHp"};
  Part<engine::Label> m_plbBossLevel{this, "m_plbBossLevel"};

  // Line about the automatic attacks, with two buttons of which one is visible.
  Part<engine::Node> m_pAtuoBattleNode{this, "m_pAtuoBattleNode"};
  Part<engine::Button> m_pBtnOpen{this, "m_pBtnOpen"};  // signs the player up
  Part<engine::Node> m_pOpened{this, "m_pOpened"};      // contains the button to quit
};

}  // namespace Halvorn
