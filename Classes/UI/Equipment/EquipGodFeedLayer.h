#pragma once

#include <array>

#include "Classes/Base/Popups.h"
#include "engine/Label.h"
#include "engine/Progress.h"

namespace Halvorn {

// A divine piece eats others of its kind, up to six at a time, and its attributes grow.
class CEquipGodFeedLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/zb/EquipGodFeedLayer.layout"};

  CEquipGodFeedLayer();
  void Initialize(uint64_t piece);
  void onNodeLoaded() override;
  void updateLayer() override;

 private:
  void OnBtn_Equip_Click();
  void OnBtn_AutoSelect_Click();
  void OnBtn_Feed_Click();
  void feed();

  Part<engine::Node> m_pGodNode{this, "m_pGodNode"};
  Part<engine::Label> m_pGodLevel{this, "m_pGodLevel"};
  Part<engine::Label> m_pGodExp{this, "m_pGodExp"};
  Part<engine::ProgressBar> m_pProgressExp{this, "m_pProgressExp"};
  Part<engine::Label> effect{this, "effect"};
  Part<engine::Label> next{this, "next"};
  Part<engine::Label> gain{this, "gain"};
  Part<engine::Label> m_pCostCoin{this, "m_pCostCoin"};
  Parts<engine::Node, 6> slots_{this, "m_pNode"};
  Parts<engine::Label, 6> worth_{this, "worth"};
  uint64_t piece_ = 0;
};

}  // namespace Halvorn
