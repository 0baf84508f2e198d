#pragma once

#include "Classes/UI/Events/BoardEvent.h"

namespace Halvorn {

// Popup of a board event in which players with a month card get a gift. A month card gives its owner ingots on each day
// of a month.
class CMonthCardGiftGiftLayer : public CBundleEvent {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/Active/MonthCardGiftGiftLayer.layout"};

  CMonthCardGiftGiftLayer();
  void updateLayer() override;

 private:
  void OnBtn_Get_Click();

  // Claims the gift. For a player without a month card, it opens the recharge screen instead.
  Part<engine::Button> m_pBtnGet{this, "m_pBtnGet"};
  // Says that only players with a month card get the gift.
  Part<engine::Label> m_lbRecharge{this, "m_lbRecharge"};
};

}  // namespace Halvorn
