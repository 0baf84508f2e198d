#pragma once

#include <cstdint>

#include "Classes/Base/Popups.h"
#include "Classes/Data/ForgeTables.h"
#include "engine/Button.h"
#include "engine/Label.h"

namespace Halvorn {

// Popup in which the player advances a gem: a gem of the highest ordinary level becomes a special gem. The player
// chooses one of four special gems, and pays silver and a material.
class CBaoshiJinjieLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/bs/BaoshiJinjieLayer.layout"};

  CBaoshiJinjieLayer();
  void Initialize(uint64_t gemPileUid);
  void updateLayer() override;

 private:
  void showSpecialGem(size_t index, int32_t gemId);
  void showPrice(const _SGemUpData& advancement);
  void onSpecialGemTapped(engine::Node* checkBox);
  void OnBtn_Jinjie_Click();  // advances the gem

  // The gem that the player advances.
  Part<engine::Node> m_pBaoshiNode{this, "m_pBaoshiNode"};  // icon
  Part<engine::Label> name{this, "name"};
  Part<engine::Label> effect{this, "effect"};

  // The four special gems.
  Parts<engine::Node, 4> specialGemIcons_{this, "m_pNode"};
  Parts<engine::Label, 4> specialGemNames_{this, "name"};
  Parts<engine::Label, 4> specialGemEffects_{this, "effect"};
  Parts<engine::Button, 4> checkBoxes_{this, "m_pBtnSelect"};

  // The price.
  Part<engine::Node> material{this, "material"};         // icon
  Part<engine::Label> m_pCostItem{this, "m_pCostItem"};  // name and number of materials
  Part<engine::Label> m_pCostCoin{this, "m_pCostCoin"};  // silver

  uint64_t gemPileUid_ = 0;
  int chosenIndex_ = -1;  // index of the chosen special gem, or -1 before the choice
};

}  // namespace Halvorn
