#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "Classes/Base/Popups.h"
#include "engine/Button.h"
#include "engine/Label.h"

namespace Halvorn {

// Sells all plain pieces of a low quality at once, four qualities to choose from.
class CPackageSale : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/dj/PackageSale.layout"};

  CPackageSale();
  void updateLayer() override;

 private:
  void OnBtn_Sale_Click(engine::Node* sender);

  std::array<Part<engine::Label>, 4> counts_{
      {{this, "m_pTtfWhite"}, {this, "m_pTtfGreen"}, {this, "m_pTtfBlue"}, {this, "m_pTtfPurple"}}};
  Parts<engine::Button, 4> sell_{this, "m_pBtnSale"};
};

}  // namespace Halvorn
