#pragma once

#include "Classes/UI/Events/BossPage.h"
#include "engine/Button.h"
#include "engine/Label.h"

namespace Halvorn {

// Screen of the world boss until he appears. It shows the remaining time, the next boss, and the player who has killed
// the last one. The player can sign up for automatic attacks here.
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

  // Line about the automatic attacks. It contains the button to sign up, or else the button to quit.
  Part<engine::Node> m_pAtuoBattleNode{this, "m_pAtuoBattleNode"};
  Part<engine::Button> m_pBtnOpen{this, "m_pBtnOpen"};
  Part<engine::Node> m_pOpened{this, "m_pOpened"};
};

}  // namespace Halvorn
