/*
 * Builds a shop's list from rows of three slots, and gives each slot its number in the shop.
 */
#include "Classes/UI/Shop/HDSJMBItemLayer.h"

namespace Halvorn {

void CHDSJMBItemLayer::Initialize(const GoodsShop& shop, size_t firstSlot) {
  for (size_t i = 0; i < slots_.size(); ++i) {
    slots_[i]->Initialize(shop, firstSlot + i);
  }
}

engine::Ref<RowList> createGoodsList(const engine::Ref<engine::Node>& placeholder, const GoodsShop& shop) {
  return RowList::createAt(placeholder, [&shop](int rowIndex) {
    // Row 2 begins with slot 6. Slots past the last offer hide themselves.
    const size_t firstSlot = static_cast<size_t>(rowIndex) * GoodsShop::kOffersPerRow;
    const auto row = createFromLayout<CHDSJMBItemLayer>("layout/hd/HDSJMBItemLayer.layout");
    row->Initialize(shop, firstSlot);
    return row;
  });
}

}  // namespace Halvorn
