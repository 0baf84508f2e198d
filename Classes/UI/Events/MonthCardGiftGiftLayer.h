#pragma once

#include "Classes/UI/Events/BoardEvent.h"

namespace Halvorn {

// A gift for those who hold a month card.
class CMonthCardGiftGiftLayer : public CBundleEvent {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/Active/MonthCardGiftGiftLayer.layout"};

  CMonthCardGiftGiftLayer();
  void updateLayer() override;

 private:
  void OnBtn_Get_Click();

  Part<engine::Button> m_pBtnGet{this, "m_pBtnGet"};
  Part<engine::Label> m_lbRecharge{this, "m_lbRecharge"};  // asks for a card
};

}  // namespace Halvorn
