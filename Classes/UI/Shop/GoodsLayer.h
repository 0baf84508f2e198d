#pragma once

#include <cstddef>

#include "Classes/Base/GameLayer.h"
#include "Classes/UI/Shop/GoodsShop.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// A slot of a shop (see GoodsShop). It shows the slot's offer with a button that buys it, or it shows that the slot is
// empty.
class CGoodsLayer : public CGameLayer {
 public:
  CGoodsLayer();

  // Shows a slot of the shop, or nothing if the shop has fewer slots. The shop must outlive this object.
  void Initialize(const GoodsShop& shop, size_t slot);

 private:
  void showGoods(const GoodsShop::Offer& offer);
  void showPrice(const GoodsShop::Offer& offer);
  void OnBtn_Buy_Click();

  // Panels for an offer and for an empty slot.
  Part<engine::Layer> m_pFull{this, "m_pFull"};
  Part<engine::Layer> m_pEmpty{this, "m_pEmpty"};

  Part<engine::Node> m_Icon{this, "m_Icon"};
  Part<engine::Label> m_pGoodsName{this, "m_pGoodsName"};
  Part<engine::Label> m_PNum{this, "m_PNum"};  // stock, if sold one by one

  Part<engine::Sprite> m_pPriceIcon{this, "m_pPriceIcon"};
  Part<engine::Label> m_pCost{this, "m_pCost"};
  Part<engine::Sprite> m_pDiscount{this, "m_pDiscount"};

  // The button that buys the offer, and the picture that says "sold out". Only one of the two is visible.
  Part<engine::Button> m_pBtnBuy{this, "m_pBtnBuy"};
  Part<engine::Sprite> m_pSaled{this, "m_pSaled"};

  const GoodsShop* shop_ = nullptr;
  size_t slot_ = 0;
  // Copy of the shown offer. If the server has replaced the offer since then, a tap must not buy the new one.
  GoodsShop::Offer shownOffer_{};
};

}  // namespace Halvorn
