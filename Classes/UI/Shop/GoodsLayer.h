#pragma once

#include <cstddef>

#include "Classes/Base/GameLayer.h"
#include "Classes/UI/Shop/GoodsShop.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// One place of a shop (see GoodsShop). It shows an offer and sells it, or it shows that the place is empty.
class CGoodsLayer : public CGameLayer {
 public:
  CGoodsLayer();

  // Shows a place of the shop, or nothing if the shop has fewer places. The shop must outlive this object.
  void Initialize(const GoodsShop& shop, size_t place);

 private:
  void showGoods(const GoodsShop::Offer& offer);
  void showPrice(const GoodsShop::Offer& offer);
  void OnBtn_Buy_Click();

  // Panels for an offer and for an empty place.
  Part<engine::Layer> m_pFull{this, "m_pFull"};
  Part<engine::Layer> m_pEmpty{this, "m_pEmpty"};

  Part<engine::Node> m_Icon{this, "m_Icon"};
  Part<engine::Label> m_pGoodsName{this, "m_pGoodsName"};
  Part<engine::Label> m_PNum{this, "m_PNum"};  // stock, if it is sold one by one

  Part<engine::Sprite> m_pPriceIcon{this, "m_pPriceIcon"};
  Part<engine::Label> m_pCost{this, "m_pCost"};
  Part<engine::Sprite> m_pDiscount{this, "m_pDiscount"};

  // Only one of them is visible: the button that buys the offer, or the picture that says "sold out".
  Part<engine::Button> m_pBtnBuy{this, "m_pBtnBuy"};
  Part<engine::Sprite> m_pSaled{this, "m_pSaled"};

  const GoodsShop* shop_ = nullptr;
  size_t place_ = 0;
  GoodsShop::Offer shownOffer_{};  // copy, to notice a replacement
};

}  // namespace Halvorn
