#pragma once

#include "Classes/UI/Events/BossPage.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Progress.h"

namespace Halvorn {

// The world boss can be fought: every player strikes at the same life, and rests after each attack.
class CBossDetailLayer : public CBossPage {
 public:
  CBossDetailLayer();
  void onEnter() override;
  void updateLayer() override;
  void updateHp();      // somebody has struck
  void inspireClose();  // the player has been inspired
  void bossFinished();

 private:
  void goOn() override;
  void OnBtn_Boss_Attack();
  void OnBtn_Boss_Revive();
  void OnBtn_Boss_Inspire();

  Part<engine::Label> m_pBossName{this, "m_pBossName"};
  Part<engine::Label> m_pBossLevel{this, "m_pBossLevel"};
  Part<engine::ProgressBar> m_pHpBar{this, "m_pHpBar"};
  Part<engine::Label> m_pTtfRemainHp{this, "m_pTtfRemainHp"};
  Part<engine::Label> m_pTtfSumDamage{this, "m_pTtfSumDamage"};
  Part<engine::Label> m_pTtfAtkTimes{this, "m_pTtfAtkTimes"};
  Part<engine::Label> m_pTtfRank{this, "m_pTtfRank"};
  Part<engine::Label> m_pInspirePercent{this, "m_pInspirePercent"};
  Part<engine::Label> m_pRemainTimes{this, "m_pRemainTimes"};
  Part<engine::Button> m_pBtnAttack{this, "m_pBtnAttack"};
  Part<engine::Button> m_pBtnRevive{this, "m_pBtnRevive"};
  Part<engine::Node> m_pAutoBattleNode{this, "m_pAutoBattleNode"};
  Part<engine::Node> m_pAutoBattleNode2{this, "m_pAutoBattleNode2"};
  Part<engine::Label> m_pAutoBattleStatus{this, "m_pAutoBattleStatus"};
  Part<engine::CheckBox> m_pBtnSelect{this, "m_pBtnSelect"};
  Part<engine::Node> hurts_{this, "hurts"};
};

}  // namespace Halvorn
