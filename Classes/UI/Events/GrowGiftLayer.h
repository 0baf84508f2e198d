#pragma once

#include "Classes/Base/Popups.h"
#include "engine/Button.h"

namespace Halvorn {

// Popup of the gift for a player's second recharge. Its button first leads to the recharge screen. After the recharge,
// the same button claims the gift.
class CGrowGiftLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/hd/GrowGiftLayer.layout", .tag = 3003};

  CGrowGiftLayer();
  void onNodeLoaded() override;
  void updateLayer() override;

 private:
  void OnBtn_Charge_Click();

  // The gift has ten rewards. The popup shows only the first one as an icon, and mentions the others in a text.
  Part<engine::Node> m_pItemNode0{this, "m_pItemNode0"};

  Part<engine::Button> m_pBtnCharge{this, "m_pBtnCharge"};
};

}  // namespace Halvorn
