#pragma once

#include "Classes/UI/Events/BoardEvent.h"
#include "engine/Sprite.h"

namespace Halvorn {

// Popup of a pack: several things that the player can buy together at a reduced price. Each player can buy only a few
// packs, and the server has only a limited number of them.
//
// The event with the id 1000 has no pack. During this event, recharges bring more ingots. The popup then only shows a
// picture, and its button leads to the recharge screen.
class CActiveGiftLayer : public CBundleEvent {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/Active/ActiveGiftLayer.layout"};

  CActiveGiftLayer();
  void updateLayer() override;

 private:
  void build() override;
  void OnBtn_Buy_Click();

  bool isRechargeOffer() const;
  uint32_t purchasesLeft() const { return record().progress; }
  int32_t packsLeft() const { return record().claimed; }
  uint32_t buyButtonText() const;

  // The pack:
  Part<engine::Label> m_pTtfOldPrice{this, "m_pTtfOldPrice"};
  Part<engine::Label> m_pTtfNewPrice{this, "m_pTtfNewPrice"};
  Part<engine::Label> m_pTtfLeftNum{this, "m_pTtfLeftNum"};      // packs that the server still has
  Part<engine::Label> m_pTtfMyLeftNum{this, "m_pTtfMyLeftNum"};  // packs that the player can still buy

  // Picture of the recharge offer.
  Part<engine::Sprite> m_pGoodsBG{this, "m_pGoodsBG"};

  Part<engine::Button> m_pBtnBuy{this, "m_pBtnBuy"};
};

}  // namespace Halvorn
