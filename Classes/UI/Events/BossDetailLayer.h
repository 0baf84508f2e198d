#pragma once

#include "Classes/UI/Events/BossPage.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Progress.h"

namespace Halvorn {

// Screen on which the player attacks the world boss. All players of the server attack the same boss. After each attack,
// the player must wait. He can pay for a *revival* to attack again at once, and for *inspirations*, which increase the
// damage and the rewards of his attacks. He can also let the server attack automatically.
class CBossDetailLayer : public CBossPage {
 public:
  CBossDetailLayer();
  void onEnter() override;
  void updateLayer() override;

  // --- Called by the handlers of messages ---

  // Shows the last attack on the boss, whoever has made it, and the boss's remaining life.
  void updateHp();
  // Plays an effect, because the player has bought an inspiration. In spite of its name, it closes nothing.
  void inspireClose();
  // Opens the popup with the results, because the boss has been killed.
  void bossFinished();

 private:
  void showBoss();
  void showOwnResults();
  void showAttackButtons();
  void showAutomaticAttacks();

  void OnBtn_Boss_Attack();
  void OnBtn_Boss_Revive();
  void OnBtn_Boss_Inspire();

  // The boss.
  Part<engine::Label> m_pBossName{this, "m_pBossName"};
  Part<engine::Label> m_pBossLevel{this, "m_pBossLevel"};
  Part<engine::ProgressBar> m_pHpBar{this, "m_pHpBar"};
  Part<engine::Label> m_pTtfRemainHp{this, "m_pTtfRemainHp"};
  Part<engine::Node> attackReports_{this, "hurts"};  // contains a CBossHurtLayer for each of the last attacks

  // The player's own results against this boss.
  Part<engine::Label> m_pTtfSumDamage{this, "m_pTtfSumDamage"};
  Part<engine::Label> m_pTtfAtkTimes{this, "m_pTtfAtkTimes"};  // number of attacks
  Part<engine::Label> m_pTtfRank{this, "m_pTtfRank"};
  Part<engine::Label> m_pInspirePercent{this, "m_pInspirePercent"};  // bonus from inspirations

  // The button to attack. During the cool-down after an attack, two parts replace it: the button that buys a revival,
  // and the remaining time.
  Part<engine::Button> m_pBtnAttack{this, "m_pBtnAttack"};
  Part<engine::Button> m_pBtnRevive{this, "m_pBtnRevive"};
  Part<engine::Label> m_pRemainTimes{this, "m_pRemainTimes"};

  // Automatic attacks. The first node contains a checkbox and its text. If the player's VIP level is too low, the
  // second node replaces the first one, and says which VIP level he needs.
  Part<engine::Node> m_pAutoBattleNode{this, "m_pAutoBattleNode"};
  Part<engine::Node> m_pAutoBattleNode2{this, "m_pAutoBattleNode2"};
  Part<engine::CheckBox> m_pBtnSelect{this, "m_pBtnSelect"};
  Part<engine::Label> m_pAutoBattleStatus{this, "m_pAutoBattleStatus"};
};

}  // namespace Halvorn
