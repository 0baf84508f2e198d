#pragma once

#include <cstdint>

#include "Classes/Base/Popups.h"
#include "Classes/Extern/CircleBy.h"
#include "Classes/UI/Guild/GHTeamPlace.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// Popup in which the player searches for an escort of another guild, and robs it.
class CGHBusinessAttackLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/gh/GHBusinessAttackLayer.layout"};

  CGHBusinessAttackLayer();
  void onExit() override;
  void updateLayer() override;
  void requestData() override;

  // Called when the search for an escort has ended. The found escort is in Data::g_guild.ConvoyTeamInfo. If the search
  // has found none, `defenderCombatPower` is 0.
  void onSearchEnded(uint32_t defenderCombatPower);

 private:
  enum class Phase { BeforeSearch, Searching, EscortFound };
  void setPhase(Phase phase);
  void showFoundEscort();
  void search(int mapId);
  uint32_t obstacleTextId() const;
  void OnBtn_Searching_Click();
  void OnBtn_Battle_Click();

  // Number of further robberies that the player can begin today.
  Part<engine::Label> m_pLb_LeftCnt{this, "m_pLb_LeftCnt"};

  // One panel for each phase.
  Part<engine::Node> start{this, "start"};
  Part<engine::Node> searching{this, "searching"};
  Part<engine::Node> m_pLayer_groupInfo{this, "m_pLayer_groupInfo"};

  // Picture that moves in a circle during the search, and its animation.
  Part<engine::Node> m_pSp_Searching{this, "m_pSp_Searching"};
  engine::Ref<CCircleBy> circle_ = engine::make<CCircleBy>();

  // The found escort: its map, its defender's combat power, and its heroes.
  Part<engine::Sprite> m_pSp_MapIcon{this, "m_pSp_MapIcon"};
  Part<engine::Label> m_pLb_Fight{this, "m_pLb_Fight"};
  Parts<CGHTeamPlace, 5> places_{this, "m_pSp_Actor"};

  Phase phase_ = Phase::BeforeSearch;
  uint32_t defenderCombatPower_ = 0;
  double searchEnd_ = 0;  // seconds of the steady clock
};

}  // namespace Halvorn
