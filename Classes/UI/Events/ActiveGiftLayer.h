#pragma once

#include "Classes/UI/Events/BoardEvent.h"
#include "engine/Sprite.h"

namespace Halvorn {

// A bundle at a reduced price, of which there are only so many. Event 1000 has none: it is an offer to recharge.
class CActiveGiftLayer : public CBundleEvent {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/Active/ActiveGiftLayer.layout"};

  CActiveGiftLayer();
  void updateLayer() override;

 private:
  void build() override;
  void OnBtn_Buy_Click();
  bool isRechargeOffer() const;

  Part<engine::Sprite> m_pGoodsBG{this, "m_pGoodsBG"};
  Part<engine::Label> m_pTtfLeftNum{this, "m_pTtfLeftNum"};
  Part<engine::Label> m_pTtfOldPrice{this, "m_pTtfOldPrice"};
  Part<engine::Label> m_pTtfNewPrice{this, "m_pTtfNewPrice"};
  Part<engine::Label> m_pTtfMyLeftNum{this, "m_pTtfMyLeftNum"};
  Part<engine::Button> m_pBtnBuy{this, "m_pBtnBuy"};
};

}  // namespace Halvorn
