#pragma once

#include "Classes/UI/Events/BossPage.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Progress.h"

namespace Halvorn {

// Page on which the player attacks the world boss. All players of the server attack the same boss. After each attack,
// the player must wait, or pay to attack again at once. He can also pay for inspirations, which increase his damage, or
// let the server attack automatically.
class CBossDetailLayer : public CBossPage {
 public:
  CBossDetailLayer();
  void onEnter() override;
  void updateLayer() override;

  // These functions are called when messages have arrived:
  void updateHp();      // a player has attacked the boss; shows the attack and the boss's remaining life
  void inspireClose();  // the player has bought an inspiration; plays an effect, but closes nothing
  void bossFinished();  // the boss has been killed; opens the popup with the results

 private:
  void showBoss();
  void showOwnAttacks();
  void showAttackButtons();
  void showAutomaticAttacks();

  void OnBtn_Boss_Attack();
  void OnBtn_Boss_Revive();
  void OnBtn_Boss_Inspire();

  // The boss, with the reports of the last attacks above him.
  Part<engine::Label> m_pBossName{this, "m_pBossName"};
  Part<engine::Label> m_pBossLevel{this, "m_pBossLevel"};
  Part<engine::ProgressBar> m_pHpBar{this, "m_pHpBar"};
  Part<engine::Label> m_pTtfRemainHp{this, "m_pTtfRemainHp"};
  Part<engine::Node> hurts_{this, "hurts"};

  // The player's attacks on this boss.
  Part<engine::Label> m_pTtfSumDamage{this, "m_pTtfSumDamage"};
  Part<engine::Label> m_pTtfAtkTimes{this, "m_pTtfAtkTimes"};
  Part<engine::Label> m_pTtfRank{this, "m_pTtfRank"};
  Part<engine::Label> m_pInspirePercent{this, "m_pInspirePercent"};  // additional damage from inspirations

  // The button to attack. During the cool-down, the button to attack at once and the remaining time replace it.
  Part<engine::Button> m_pBtnAttack{this, "m_pBtnAttack"};
  Part<engine::Button> m_pBtnRevive{this, "m_pBtnRevive"};
  Part<engine::Label> m_pRemainTimes{this, "m_pRemainTimes"};

  // Automatic attacks. If the player's VIP level is too low, the second node replaces the first one.
  Part<engine::Node> m_pAutoBattleNode{this, "m_pAutoBattleNode"};
  Part<engine::Node> m_pAutoBattleNode2{this, "m_pAutoBattleNode2"};
  Part<engine::CheckBox> m_pBtnSelect{this, "m_pBtnSelect"};
  Part<engine::Label> m_pAutoBattleStatus{this, "m_pAutoBattleStatus"};
};

}  // namespace Halvorn
