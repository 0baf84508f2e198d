#include "Classes/UI/Shop/HDSJMBItemLayer.h"

namespace Halvorn {

void CHDSJMBItemLayer::Initialize(const GoodsShop& shop, size_t firstPlace) {
  for (size_t i = 0; i < places_.size(); ++i) {
    places_[i]->Initialize(shop, firstPlace + i);
  }
}

engine::Ref<RowList> createGoodsList(const engine::Ref<engine::Node>& placeholder, const GoodsShop& shop) {
  return RowList::createAt(placeholder, [&shop](int rowIndex) {
    const size_t firstPlace = static_cast<size_t>(rowIndex) * GoodsShop::kOffersPerRow;
    const auto row = createFromLayout<CHDSJMBItemLayer>("layout/hd/HDSJMBItemLayer.layout");
    row->Initialize(shop, firstPlace);
    return row;
  });
}

}  // namespace Halvorn
