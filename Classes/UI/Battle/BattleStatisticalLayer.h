#pragma once

#include "Classes/Base/Popups.h"
#include "engine/Label.h"

namespace Halvorn {

// Popup with the statistics of the idle battles in the current chapter. A value is green if it has risen since the
// former statistics, and red if it has fallen. Below the values, the popup shows the time until the player's next
// level.
class CBattleStatisticalLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/zd/BattleStatistical.layout"};

  void updateLayer() override;

 private:
  Part<engine::Label> m_pBattleTimes{this, "m_pBattleTimes"};  // battles per hour
  Part<engine::Label> m_pBattleTime{this, "m_pBattleTime"};    // seconds between two battles
  Part<engine::Label> m_pWinOdds{this, "m_pWinOdds"};
  Part<engine::Label> m_pEquipOdds{this, "m_pEquipOdds"};    // chance of equipment in a battle
  Part<engine::Label> m_pExpAdd{this, "m_pExpAdd"};          // experience per hour
  Part<engine::Label> m_pSliverAdd{this, "m_pSliverAdd"};    // silver per hour
  Part<engine::Label> m_pTargetTips{this, "m_pTargetTips"};  // time until the next level
};

}  // namespace Halvorn
