#include "Classes/UI/Shop/HDSJMBItemLayer.h"

namespace Halvorn {

void CHDSJMBItemLayer::Initialize(const GoodsShop& shop, size_t first) {
  for (size_t i = 0; i < goods_.size(); ++i) {
    goods_[i]->Initialize(shop, first + i);
  }
}

engine::Ref<RowList> goodsList(const engine::Ref<engine::Node>& place, const GoodsShop& shop) {
  return RowList::createAt(place, [&shop](int row) {
    const auto goods = createFromLayout<CHDSJMBItemLayer>("layout/hd/HDSJMBItemLayer.layout");
    goods->Initialize(shop, 3 * static_cast<size_t>(row));
    return goods;
  });
}

}  // namespace Halvorn
