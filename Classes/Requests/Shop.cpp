#include "Classes/Requests/Shop.h"

#include <string>

#include "Classes/Core/Strings.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/NetWork/GameNet.h"
#include "engine/Settings.h"

namespace Halvorn::GameNet {

using Data::g_player;

namespace {

using Goods = Data::CPlayer::ShopGoods;

constexpr uint16_t kEverything = 0xFFFF;  // in place of one of the goods

}  // namespace

void markGoodsStale() {
  for (Goods* goods : {&g_player.GetSJMBParam(), &g_player.GetHonourSJMBParam(), &g_player.GetVIPSJMBParam()}) {
    goods->clear();
  }
  g_player.shopsStale = true;
}
bool requestGoods(GoodsOf shop, Wait wait) { return Request(12, static_cast<uint8_t>(shop)).Send(wait); }
void requestStaleGoods(Wait wait) {
  constexpr int kVipShopLevel = 50;
  if (!g_player.shopsStale) return;
  requestGoods(GoodsOf::Mall, wait);
  if (g_player.level >= kVipShopLevel) requestGoods(GoodsOf::VipShop, wait);
  requestGoods(GoodsOf::HonourShop, wait);
}
bool refreshMall() { return Request(12, 12).Send(Wait::SpinnerAfterSecond); }
bool refreshHonourShop() { return Request(12, 16).Send(Wait::SpinnerAfterSecond); }
bool refreshVipShop() { return Request(12, 27).Send(Wait::SpinnerAfterSecond); }

namespace {

bool buyAll(uint8_t subId, const Goods& goods) {
  return Request(12, subId, 4).U16(kEverything).U16(static_cast<uint16_t>(goods.size())).Send(Wait::SpinnerAfterSecond);
}

}  // namespace

bool buyAllOfMall() { return buyAll(13, g_player.GetSJMBParam()); }
bool buyAllOfHonourShop() { return buyAll(17, g_player.GetHonourSJMBParam()); }

bool draw(Draw kind, Wait wait) {
  return Request(12, 2, 4).U32(static_cast<uint32_t>(kind)).Send(wait, AskedDraw{kind, g_player.ingots});
}

namespace {

constexpr const char* kPayer = "payer";  // in the settings: each server counts its roles for itself
constexpr const char* kPaidBefore = "paidBefore";
std::string payer() { return formatText("%d:%u", g_SelectedServerId, g_player.roleId); }

}  // namespace

void expectPaymentReport() {
  engine::settings::set(kPayer, payer());
  engine::settings::set(kPaidBefore, g_player.rechargeTotal);
  engine::settings::save();
}
void onPaymentReported() {
  engine::settings::set(kPayer, "");
  engine::settings::save();
}
bool isPaymentReportPending() {
  return engine::settings::text(kPayer) == payer() && g_player.rechargeTotal > engine::settings::integer(kPaidBefore);
}

bool shakeMoneyTree(uint32_t times) { return Request(12, 1, 4).U32(times).Send(Wait::SpinnerAfterSecond); }

}  // namespace Halvorn::GameNet
