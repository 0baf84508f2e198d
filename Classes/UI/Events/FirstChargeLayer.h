#pragma once

#include "Classes/Base/Popups.h"
#include "engine/Button.h"

namespace Halvorn {

// Popup of the gift for a player's first recharge. Its button first leads to the recharge screen. After the recharge,
// the same button claims the gift.
class CFirstChargeLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/hd/FirstChargeLayer.layout", .tag = 3002};

  CFirstChargeLayer();
  void onNodeLoaded() override;
  void updateLayer() override;

 private:
  void OnBtn_Charge_Click();

  Parts<engine::Node, 8> rewards_{this, "m_pItemNode"};
  Part<engine::Button> m_pBtnCharge{this, "m_pBtnCharge"};
};

}  // namespace Halvorn
