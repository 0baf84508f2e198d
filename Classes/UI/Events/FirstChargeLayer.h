#pragma once

#include <deque>

#include "Classes/Base/Popups.h"
#include "engine/Button.h"

namespace Halvorn {

// The gift for the first recharge.
class CFirstChargeLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/hd/FirstChargeLayer.layout", .tag = 3002};

  CFirstChargeLayer();
  void onNodeLoaded() override;
  void updateLayer() override;

 private:
  void OnBtn_Charge_Click();

  std::deque<Part<engine::Node>> slots_;
  Part<engine::Button> m_pBtnCharge{this, "m_pBtnCharge"};
};

// The gift for those who recharge again, once in a life. Its first thing stands for all ten.
class CGrowGiftLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/hd/GrowGiftLayer.layout", .tag = 3003};

  CGrowGiftLayer();
  void onNodeLoaded() override;
  void updateLayer() override;

 private:
  void OnBtn_Charge_Click();

  Part<engine::Node> m_pItemNode0{this, "m_pItemNode0"};
  Part<engine::Button> m_pBtnCharge{this, "m_pBtnCharge"};
};

}  // namespace Halvorn
