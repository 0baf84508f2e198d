#pragma once

#include <array>

#include "Classes/Base/Popups.h"
#include "engine/Label.h"
#include "engine/Progress.h"

namespace Halvorn {

struct SMissionBaseData;

// How a battle ended, as its record tells: stars, what the player and his heroes have gained, and what was found. It
// can be watched once more.
class CBattleEndLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/zd/BattleEnd.layout"};

  CBattleEndLayer();
  void onNodeLoaded() override;
  void onEnter() override;

 private:
  void showPlayer(int experience);
  void showMoney(const SMissionBaseData& mission);
  void showHonour();
  void showHeroes(int experience);
  void showDrops();
  void cfSuccessTip(float);
  void cfFailTip(float);
  void GudideFunc();
  void OnBtn_Replay_Click();
  void OnBtn_End_Click();

  bool isDuel_ = false;  // the guided one
  Part<engine::Node> m_pSuccessLayer{this, "m_pSuccessLayer"};
  Part<engine::Node> m_pFailLayer{this, "m_pFailLayer"};
  Part<engine::Node> m_pRotateLight{this, "m_pRotateLight"}, m_pColorLight{this, "m_pColorLight"};
  Part<engine::Node> m_pFailTitle{this, "m_pFailTitle"}, m_pSos{this, "m_pSos"};
  Parts<engine::Node, 3> stars_{this, "m_Star"};
  Part<engine::Label> m_pTrial{this, "m_pTrial"};  // why the player's rank is what it was
  Part<engine::ProgressBar> m_pSpriteExp{this, "m_pSpriteExp"};
  Part<engine::Label> m_RoleEXP{this, "m_RoleEXP"}, m_pTtfDoubleExp{this, "m_pTtfDoubleExp"};
  Part<engine::Label> m_RoleSiliver{this, "m_RoleSiliver"}, m_pTtfDoubleMoney{this, "m_pTtfDoubleMoney"};
  Part<engine::Label> m_pLabelReward{this, "m_pLabelReward"};
  Part<engine::Label> m_pRealm{this, "m_pRealm"};
  Part<engine::Label> m_pNoDrops{this, "m_pNoDrops"};
};

}  // namespace Halvorn
