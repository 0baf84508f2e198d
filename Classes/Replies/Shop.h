#pragma once

#include <algorithm>

#include "Classes/Base/ConvenientUILayer.h"
#include "Classes/Base/Popups.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/NetWork/Reader.h"
#include "Classes/UI/Shop/GoodsShop.h"

namespace Halvorn::GameNet {

// Other goods lie in the shop of these screens. Whoever is being asked there, or taps at once, hasn't seen them.
template <class... Screens>
void goodsChanged() {
  if (!(findOpenScreen<Screens>() || ...)) return;
  expireOpenConfirmation();
  ignoreRepeatedTaps();
}

// What lies there now.
template <class... Screens>
Data::CPlayer::ShopGoods readGoods(Net::Reader& in, size_t count, const Data::CPlayer::ShopGoods& former) {
  auto goods = in.Records<_SJMBItemParam>(count);
  if (!std::ranges::equal(goods, former, GoodsShop::isSame)) goodsChanged<Screens...>();
  return goods;
}

// The reply of every shop of this kind: one of the goods, of which so many are left; or all, and so many things have
// come.
void readPurchase(Net::Reader& in, Data::CPlayer::ShopGoods& goods, uint32_t tipText);

}  // namespace Halvorn::GameNet
