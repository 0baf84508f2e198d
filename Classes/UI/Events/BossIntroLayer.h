#pragma once

#include "Classes/UI/Events/BossPage.h"
#include "engine/Button.h"
#include "engine/Label.h"

namespace Halvorn {

// Until the world boss comes: who it will be, when, and who has killed the last one.
class CBossIntroLayer : public CBossPage {
 public:
  CBossIntroLayer();
  void updateLayer() override;

 private:
  void goOn() override;

  Part<engine::Label> m_pTtfCountdown{this, "m_pTtfCountdown"};
  Part<engine::Label> m_pLastKiller{this, "m_pLastKiller"};
  Part<engine::Label> m_pBossName{this, "m_pBossName"};
  Part<engine::Label> m_pBossHp{this, "m_pBossHp"};
  Part<engine::Label> m_plbBossLevel{this, "m_plbBossLevel"};
  Part<engine::Node> m_pAtuoBattleNode{this, "m_pAtuoBattleNode"};
  Part<engine::Button> m_pBtnOpen{this, "m_pBtnOpen"};
  Part<engine::Node> m_pOpened{this, "m_pOpened"};
};

}  // namespace Halvorn
