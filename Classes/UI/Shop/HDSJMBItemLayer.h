#pragma once

#include "Classes/Base/GameLayer.h"
#include "Classes/Extern/RowList.h"
#include "Classes/UI/Shop/GoodsLayer.h"

namespace Halvorn {

// Three places of a shop side by side.
class CHDSJMBItemLayer : public CGameLayer {
 public:
  void Initialize(const GoodsShop& shop, size_t first);

 private:
  Parts<CGoodsLayer, 3> goods_{this, "m_pGoods"};
};

// All goods of a shop, in such rows: row0/m_pGoods1/m_pBtnBuy buys the second. The shop must outlive the list.
engine::Ref<RowList> goodsList(const engine::Ref<engine::Node>& place, const GoodsShop& shop);

}  // namespace Halvorn
