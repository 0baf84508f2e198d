#pragma once

#include "Classes/Base/GameLayer.h"
#include "Classes/UI/Shop/GoodsShop.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// One place of a shop: the goods that lie there, or that it is empty or sold out.
class CGoodsLayer : public CGameLayer {
 public:
  CGoodsLayer();
  void Initialize(const GoodsShop& shop, size_t index);

 private:
  void OnBtn_Buy_Click();

  Part<engine::Layer> m_pFull{this, "m_pFull"}, m_pEmpty{this, "m_pEmpty"};
  Part<engine::Node> m_Icon{this, "m_Icon"};
  Part<engine::Label> m_pGoodsName{this, "m_pGoodsName"}, m_PNum{this, "m_PNum"}, m_pCost{this, "m_pCost"};
  Part<engine::Sprite> m_pPriceIcon{this, "m_pPriceIcon"}, m_pDiscount{this, "m_pDiscount"};
  Part<engine::Sprite> m_pSaled{this, "m_pSaled"};
  Part<engine::Button> m_pBtnBuy{this, "m_pBtnBuy"};
  const GoodsShop* shop_ = nullptr;
  size_t index_ = 0;
  GoodsShop::Goods shown_{};
};

}  // namespace Halvorn
