#pragma once

#include "Classes/Base/Popups.h"
#include "engine/Label.h"
#include "engine/Progress.h"

namespace Halvorn {

struct SMissionBaseData;

// Popup with the result of a battle: the stars, the gains of the player and his heroes, and the drops. The player can
// watch the battle again.
//
// The battle page opens the popup only after the guided duel, but the popup can also show a battle against monsters.
class CBattleEndLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/zd/BattleEnd.layout"};

  CBattleEndLayer();
  void onNodeLoaded() override;
  void onEnter() override;

 private:
  void hideAnimatedNodes();
  void cfSuccessTip(float);  // begins the animation of a victory
  void cfFailTip(float);     // begins the animation of a defeat

  void showGains();
  void showPlayerExperience(int gained);
  void giveExperienceToHeroes(int gained);
  void showMissionRewards(const SMissionBaseData& mission);
  void showDuelRewards();
  void showDrops();
  void GudideFunc();

  void OnBtn_Replay_Click();
  void OnBtn_End_Click();

  // Whether the popup shows the guided duel. This is stored when the popup opens, because the next battle can begin
  // while the popup is open.
  bool isGuidedDuel_ = false;

  // The content of the popup after a victory, and after a defeat.
  Part<engine::Node> m_pSuccessLayer{this, "m_pSuccessLayer"};
  Part<engine::Node> m_pFailLayer{this, "m_pFailLayer"};

  // The animated nodes of a victory.
  Part<engine::Node> m_pRotateLight{this, "m_pRotateLight"};
  Part<engine::Node> m_pColorLight{this, "m_pColorLight"};
  Parts<engine::Node, 3> stars_{this, "m_Star"};

  // The animated nodes of a defeat.
  Part<engine::Node> m_pFailTitle{this, "m_pFailTitle"};
  Part<engine::Node> m_pSos{this, "m_pSos"};

  // The player's experience: a bar with his progress to the next level, and the amount that he has gained.
  Part<engine::ProgressBar> m_pSpriteExp{this, "m_pSpriteExp"};
  Part<engine::Label> m_RoleEXP{this, "m_RoleEXP"};
  Part<engine::Label> m_pTtfDoubleExp{this, "m_pTtfDoubleExp"};  // "*2" during an event

  // The gained silver.
  Part<engine::Label> m_RoleSiliver{this, "m_RoleSiliver"};
  Part<engine::Label> m_pTtfDoubleMoney{this, "m_pTtfDoubleMoney"};  // "*2" during an event

  // The third reward, which is honour after a duel and soul points after a stage of the dreamland: name and amount.
  Part<engine::Label> m_pLabelReward{this, "m_pLabelReward"};
  Part<engine::Label> m_pRealm{this, "m_pRealm"};

  Part<engine::Label> m_pTrial{this, "m_pTrial"};      // says that the guided duel doesn't change the player's rank
  Part<engine::Label> m_pNoDrops{this, "m_pNoDrops"};  // shown if there are no drops
};

}  // namespace Halvorn
