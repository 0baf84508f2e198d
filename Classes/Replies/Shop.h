#pragma once

#include <algorithm>

#include "Classes/Base/ConvenientUILayer.h"
#include "Classes/Base/Popups.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/NetWork/Reader.h"
#include "Classes/UI/Shop/GoodsShop.h"

// Helpers for the messages about shops whose goods the server chooses for each player (see GoodsShop).
namespace Halvorn::GameNet {

// Called when the server has changed the goods of a shop. Prevents a purchase that the player has begun before, because
// he would get other goods than he has seen: further quick taps are ignored, and "yes" in an open confirmation box no
// longer buys anything. Does nothing unless one of the `Screens`, which show this shop, is open.
template <class... Screens>
void onGoodsChanged() {
  const bool isShopOpen = (findOpenScreen<Screens>() || ...);
  if (!isShopOpen) return;
  expireOpenConfirmation();
  ignoreRepeatedTaps();
}

// Reads the goods of a shop from a message, and returns them. Calls onGoodsChanged if they differ from `formerGoods`,
// which are the stored goods of this shop.
template <class... Screens>
Data::CPlayer::ShopGoods readGoods(Net::Reader& in, size_t count, const Data::CPlayer::ShopGoods& formerGoods) {
  auto goods = in.Records<_SJMBItemParam>(count);
  const bool haveChanged = !std::ranges::equal(goods, formerGoods, GoodsShop::isSame);
  if (haveChanged) onGoodsChanged<Screens...>();
  return goods;
}

// Handles the reply to a purchase. Updates the stock in `goods`, which are the goods of the shop, gives the player what
// he has bought, and shows the text with the id `tipText`.
void handlePurchase(Net::Reader& in, Data::CPlayer::ShopGoods& goods, uint32_t tipText);

}  // namespace Halvorn::GameNet
