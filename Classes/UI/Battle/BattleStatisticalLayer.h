#pragma once

#include "Classes/Base/Popups.h"
#include "engine/Label.h"

namespace Halvorn {

// How the battles of the chapter go, what has become better and worse since the last one, and how long the next level
// will take.
class CBattleStatisticalLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/zd/BattleStatistical.layout"};

  void updateLayer() override;

 private:
  Part<engine::Label> m_pBattleTimes{this, "m_pBattleTimes"};
  Part<engine::Label> m_pBattleTime{this, "m_pBattleTime"};
  Part<engine::Label> m_pWinOdds{this, "m_pWinOdds"};
  Part<engine::Label> m_pEquipOdds{this, "m_pEquipOdds"};
  Part<engine::Label> m_pExpAdd{this, "m_pExpAdd"};
  Part<engine::Label> m_pSliverAdd{this, "m_pSliverAdd"};
  Part<engine::Label> m_pTargetTips{this, "m_pTargetTips"};
};

}  // namespace Halvorn
