#pragma once

#include "Classes/Base/Popups.h"
#include "Classes/Requests/Adventures.h"
#include "engine/Button.h"
#include "engine/Label.h"

namespace Halvorn {

// Popup that sweeps a dungeon of the rush river: the player gets the rewards of its remaining stages without battles.
// Afterwards, the popup shows these rewards.
class CLDLHSaoDangLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/hd/LDLHSaoDangLayer.layout", .fadeInSeconds = 0.3f};

  CLDLHSaoDangLayer();
  void Initialize(size_t dungeon);
  void updateLayer() override;

  // Shows the rewards. Called when the server has swept the dungeon.
  void showRewards();

 private:
  void showDrops();
  void showExperienceAndSilver();
  void OnBtn_SaoDang_Click();

  GameNet::DungeonSweep sweep_{};
  bool isFinished_ = false;

  Part<engine::Label> m_Name{this, "m_Name"};
  // Explains the sweep, and afterwards shows the experience and the silver.
  Part<engine::Label> m_pHint{this, "m_pHint"};
  // Starts the sweep, and afterwards closes the popup.
  Part<engine::Button> m_BtnSaoDang{this, "m_BtnSaoDang"};

  // The drops. Hidden until the sweep is finished.
  Part<engine::Node> m_NodeSweepFinish{this, "m_NodeSweepFinish"};
  Part<engine::Layer> m_pFinds{this, "m_pFinds"};  // placeholder of the list
};

}  // namespace Halvorn
