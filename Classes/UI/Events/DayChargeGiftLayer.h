#pragma once

#include "Classes/UI/Events/BoardEvent.h"
#include "engine/Progress.h"

namespace Halvorn {

// A bundle for those who have recharged enough.
class CDayChargeGiftLayer : public CBundleEvent {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/Active/DayChargeGiftLayer.layout"};

  CDayChargeGiftLayer();
  void updateLayer() override;

 private:
  void OnBtn_Buy_Click();

  Part<engine::ProgressBar> m_pChargeBar{this, "m_pChargeBar"};
  Part<engine::Label> m_pTtfChargeProcess{this, "m_pTtfChargeProcess"};
  Part<engine::Label> m_pTtfLeftCharge{this, "m_pTtfLeftCharge"};
  Part<engine::Button> m_pBtnBuy{this, "m_pBtnBuy"};
};

}  // namespace Halvorn
