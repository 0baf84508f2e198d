#pragma once

#include <cstddef>

#include "Classes/Base/GameLayer.h"
#include "Classes/Extern/RowList.h"
#include "Classes/UI/Shop/GoodsLayer.h"

namespace Halvorn {

// Row in the list of a shop's offers: three slots side by side.
class CHDSJMBItemLayer : public CGameLayer {
 public:
  // Shows three slots of the shop, beginning with `firstSlot`.
  void Initialize(const GoodsShop& shop, size_t firstSlot);

 private:
  Parts<CGoodsLayer, GoodsShop::kOffersPerRow> slots_{this, "m_pGoods"};
};

// Creates the list of a shop's offers at the position of the placeholder. The list is empty until its setCount is
// called with GoodsShop::rows(). The shop must outlive the list.
engine::Ref<RowList> createGoodsList(const engine::Ref<engine::Node>& placeholder, const GoodsShop& shop);

}  // namespace Halvorn
