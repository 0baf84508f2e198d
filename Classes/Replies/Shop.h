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
// If one of them is open, the player may be about to buy goods that he hasn't seen. So the client ignores further quick
// taps, and an open confirmation box no longer buys anything.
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
  const bool areSame = std::ranges::equal(goods, formerGoods, GoodsShop::isSame);
  if (!areSame) onGoodsChanged<Screens...>();
  return goods;
}

// Handles the reply to a purchase: updates the stock in `goods`, gives the player what he has bought, and shows a tip
// with the text `tipText`.
void handlePurchase(Net::Reader& in, Data::CPlayer::ShopGoods& goods, uint32_t tipText);

}  // namespace Halvorn::GameNet
