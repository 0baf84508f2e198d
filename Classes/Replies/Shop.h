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

// Called when the server has changed the goods of a shop. `Screens` are the classes of the screens that show this shop.
//
// If one of these screens is open, the player may be about to buy something that isn't in the shop any more, and would
// get other goods. So this function ignores further quick taps, and "yes" in an open confirmation box no longer buys
// anything.
template <class... Screens>
void onGoodsChanged() {
  const bool isShopOpen = (findOpenScreen<Screens>() || ...);
  if (!isShopOpen) return;
  expireOpenConfirmation();
  ignoreRepeatedTaps();
}

// Reads the goods of a shop from a message, and returns them. Calls onGoodsChanged if they differ from `formerGoods`,
// the goods that the client has had so far.
template <class... Screens>
Data::CPlayer::ShopGoods readGoods(Net::Reader& in, size_t count, const Data::CPlayer::ShopGoods& formerGoods) {
  auto goods = in.Records<_SJMBItemParam>(count);
  const bool haveChanged = !std::ranges::equal(goods, formerGoods, GoodsShop::isSame);
  if (haveChanged) onGoodsChanged<Screens...>();
  return goods;
}

// Handles the reply to a purchase: updates the stock in `goods` (the goods of the shop), gives the player what he has
// bought, and shows a tip. `tipText` is the id of its text.
void handlePurchase(Net::Reader& in, Data::CPlayer::ShopGoods& goods, uint32_t tipText);

}  // namespace Halvorn::GameNet
