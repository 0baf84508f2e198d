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
  Part<engine::Label> name{this, "name"};
  std::array<Part<engine::Node>, 4> targets_{
      {{this, "m_pNode0"}, {this, "m_pNode1"}, {this, "m_pNode2"}, {this, "m_pNode3"}}};
  std::array<Part<engine::Button>, 4> choices_{
      {{this, "m_pBtnSelect0"}, {this, "m_pBtnSelect1"}, {this, "m_pBtnSelect2"}, {this, "m_pBtnSelect3"}}};
  Part<engine::Label> effect{this, "effect"};
  Part<engine::Label> m_pCostCoin{this, "m_pCostCoin"};
  Part<engine::Node> material{this, "material"};
  Part<engine::Label> m_pCostItem{this, "m_pCostItem"};
  uint64_t gem_ = 0;
  int chosen_ = -1;
};

}  // namespace Halvorn
