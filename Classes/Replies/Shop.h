#pragma once

#include <algorithm>

#include "Classes/Base/ConvenientUILayer.h"
#include "Classes/Base/Popups.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/NetWork/Reader.h"
#include "Classes/UI/Shop/GoodsShop.h"

// Replies of shops whose goods the server chooses for each player (see GoodsShop).
namespace Halvorn::GameNet {

// Called when a shop has got other goods. `Screens` are the classes of the screens that show this shop. If one of them
// is open, further quick taps are ignored, and an open confirmation box no longer buys anything. Otherwise the player
// could buy goods that he hasn't seen.
template <class... Screens>
void onGoodsChanged() {
  const bool isShopOpen = (findOpenScreen<Screens>() || ...);
  if (!isShopOpen) return;
  expireOpenQuestion();
  ignoreRepeatedTaps();
}

// Reads and returns the goods of a shop. Calls onGoodsChanged if they differ from the former ones.
template <class... Screens>
Data::CPlayer::ShopGoods readGoods(Net::Reader& in, size_t count, const Data::CPlayer::ShopGoods& formerGoods) {
  auto goods = in.Records<_SJMBItemParam>(count);
  const bool areSame = std::ranges::equal(goods, formerGoods, GoodsShop::isSame);
  if (!areSame) onGoodsChanged<Screens...>();
  return goods;
}

// Handles the reply to a purchase: updates the stock in `goods`, gives the player what he has bought, and shows the
// tip.
void handlePurchase(Net::Reader& in, Data::CPlayer::ShopGoods& goods, uint32_t tipText);

}  // namespace Halvorn::GameNet
