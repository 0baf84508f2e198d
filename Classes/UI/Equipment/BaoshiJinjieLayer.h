#pragma once

#include <array>

#include "Classes/Base/Popups.h"
#include "engine/Button.h"
#include "engine/Label.h"

namespace Halvorn {

// The best gem of a family becomes one of a higher kind, of four to choose from.
class CBaoshiJinjieLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/bs/BaoshiJinjieLayer.layout"};

  CBaoshiJinjieLayer();
  void Initialize(uint64_t gem);
  void updateLayer() override;

 private:
  void OnBtn_Jinjie_Click();

  Part<engine::Node> m_pBaoshiNode{this, "m_pBaoshiNode"};
  Part<engine::Label> name{this, "name"}, effect{this, "effect"};
  Parts<engine::Node, 4> targets_{this, "m_pNode"};
  Parts<engine::Button, 4> choices_{this, "m_pBtnSelect"};
  Parts<engine::Label, 4> names_{this, "name"}, effects_{this, "effect"};
  Part<engine::Label> m_pCostCoin{this, "m_pCostCoin"};
  Part<engine::Node> material{this, "material"};
  Part<engine::Label> m_pCostItem{this, "m_pCostItem"};
  uint64_t gem_ = 0;
  int chosen_ = -1;
};

}  // namespace Halvorn
