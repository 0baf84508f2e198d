#include "Classes/Requests/Shop.h"

#include "Classes/GameLogic/Player.h"

namespace Halvorn::GameNet {

using Data::g_player;

namespace {

using Goods = Data::CPlayer::ShopGoods;

constexpr uint16_t kEverything = 0xFFFF;  // in place of one of the goods

}  // namespace

void forgetGoods() {
  for (Goods* goods : {&g_player.GetSJMBParam(), &g_player.GetHonourSJMBParam(), &g_player.GetVIPSJMBParam()})
    goods->clear();
  g_player.shopsStale = true;
}
bool askForGoods(GoodsOf shop, Wait wait) { return Request(12, static_cast<uint8_t>(shop)).Send(wait); }
void renewGoods(Wait wait) {
  constexpr int kVipShopLevel = 50;
  if (!g_player.shopsStale) return;
  askForGoods(GoodsOf::Mall, wait);
  if (g_player.level >= kVipShopLevel) askForGoods(GoodsOf::VipShop, wait);
  askForGoods(GoodsOf::HonourShop, wait);
}
bool refreshMall() { return Request(12, 12).Send(Wait::AfterSecond); }
bool refreshHonourShop() { return Request(12, 16).Send(Wait::AfterSecond); }
bool refreshVipShop() { return Request(12, 27).Send(Wait::AfterSecond); }

namespace {

bool buyAll(uint8_t subId, const Goods& goods) {
  return Request(12, subId, 4).U16(kEverything).U16(static_cast<uint16_t>(goods.size())).Send(Wait::AfterSecond);
}

}  // namespace

bool buyAllOfMall() { return buyAll(13, g_player.GetSJMBParam()); }
bool buyAllOfHonourShop() { return buyAll(17, g_player.GetHonourSJMBParam()); }

bool draw(Draw kind, Wait wait) {
  return Request(12, 2, 4).U32(static_cast<uint32_t>(kind)).Send(wait, AskedDraw{kind, g_player.ingots});
}

bool shakeMoneyTree(uint32_t times) { return Request(12, 1, 4).U32(times).Send(Wait::AfterSecond); }

}  // namespace Halvorn::GameNet
