#pragma once

#include "Classes/Base/Popups.h"
#include "engine/Button.h"
#include "engine/Label.h"

namespace Halvorn {

// Popup in which the player sells all equipment of a low quality at once. It has a button for each of the four lowest
// qualities. Pieces that are worn, divine, precious or set with gems aren't sold.
class CPackageSale : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/dj/PackageSale.layout"};

  CPackageSale();
  void updateLayer() override;

 private:
  void OnBtn_Sale_Click(engine::Node* button);

  // Each array begins with quality 1.
  Parts<engine::Label, 4> counts_{this, {"m_pTtfWhite", "m_pTtfGreen", "m_pTtfBlue", "m_pTtfPurple"}};
  Parts<engine::Button, 4> saleButtons_{this, "m_pBtnSale"};
};

}  // namespace Halvorn
