#pragma once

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

  Parts<engine::Label, 4> counts_{this, {"m_pTtfWhite", "m_pTtfGreen", "m_pTtfBlue", "m_pTtfPurple"}};
  Parts<engine::Button, 4> sell_{this, "m_pBtnSale"};
};

}  // namespace Halvorn
