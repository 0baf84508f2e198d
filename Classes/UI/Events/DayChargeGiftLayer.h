#pragma once

#include "Classes/UI/Events/BoardEvent.h"
#include "engine/Progress.h"

namespace Halvorn {

// Popup of a board event with a gift for each day. A player can claim the gift once he has recharged enough ingots on
// that day.
class CDayChargeGiftLayer : public CBundleEvent {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/Active/DayChargeGiftLayer.layout"};

  CDayChargeGiftLayer();
  void updateLayer() override;

 private:
  void showProgress(int64_t neededIngots);
  void OnBtn_Buy_Click();

  uint32_t rechargedIngots() const { return eventState().progress; }

  // Progress towards the gift.
  Part<engine::ProgressBar> m_pChargeBar{this, "m_pChargeBar"};
  Part<engine::Label> m_pTtfChargeProcess{this, "m_pTtfChargeProcess"};  // such as "60/100"
  Part<engine::Label> m_pTtfLeftCharge{this, "m_pTtfLeftCharge"};        // missing ingots

  Part<engine::Button> m_pBtnBuy{this, "m_pBtnBuy"};  // claims the gift
};

}  // namespace Halvorn
