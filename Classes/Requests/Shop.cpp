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

// Sub ids of requests. GoodsOf has those of the requests for the goods of a shop.
enum ShopRequest : uint8_t {
  ShakeMoneyTree = 1,
  MakeDraw = 2,
  RefreshMall = 12,
  BuyInMall = 13,
  RefreshHonourShop = 16,
  BuyInHonourShop = 17,
  RefreshVipShop = 27,
};

}  // namespace

// --- Shops

bool requestGoods(GoodsOf shop, Wait wait) { return Request(12, static_cast<uint8_t>(shop)).Send(wait); }

void requestStaleGoods(Wait wait) {
  constexpr int kVipShopLevel = 50;  // player level that opens the VIP shop
  if (!g_player.shopsStale) return;

  requestGoods(GoodsOf::Mall, wait);
  if (g_player.level >= kVipShopLevel) requestGoods(GoodsOf::VipShop, wait);
  requestGoods(GoodsOf::HonourShop, wait);
}

void markGoodsStale() {
  g_player.GetSJMBParam().clear();  // goods of the mall
  g_player.GetHonourSJMBParam().clear();
  g_player.GetVIPSJMBParam().clear();
  g_player.shopsStale = true;
}

bool refreshMall() { return Request(12, RefreshMall).Send(Wait::SpinnerAfterSecond); }
bool refreshHonourShop() { return Request(12, RefreshHonourShop).Send(Wait::SpinnerAfterSecond); }
bool refreshVipShop() { return Request(12, RefreshVipShop).Send(Wait::SpinnerAfterSecond); }

namespace {

// Buys all goods of a shop. `subId` is the sub id of the request for a purchase in this shop.
bool buyAll(ShopRequest subId, const Goods& goods) {
  constexpr uint16_t kAllOffers = 0xFFFF;  // in place of an offer's number
  return Request(12, subId, 4).U16(kAllOffers).U16(static_cast<uint16_t>(goods.size())).Send(Wait::SpinnerAfterSecond);
}

}  // namespace

bool buyAllOfMall() { return buyAll(BuyInMall, g_player.GetSJMBParam()); }
bool buyAllOfHonourShop() { return buyAll(BuyInHonourShop, g_player.GetHonourSJMBParam()); }

bool shakeMoneyTree(uint32_t times) { return Request(12, ShakeMoneyTree, 4).U32(times).Send(Wait::SpinnerAfterSecond); }

// --- Draws

bool requestDraw(Draw kind, Wait wait) {
  const RequestedDraw context{.kind = kind, .ingots = g_player.ingots};
  return Request(12, MakeDraw, 4).U32(static_cast<uint32_t>(kind)).Send(wait, context);
}

// --- Recharges

namespace {

// Keys of two stored settings: the role that is about to pay, and the sum of its recharges until then.
constexpr const char* kPayerKey = "payer";
constexpr const char* kPaidBeforeKey = "paidBefore";

// Returns a text that identifies the player's role. It contains the server, because each server numbers its own roles.
std::string currentRole() { return formatText("%d:%u", g_SelectedServerId, g_player.roleId); }

}  // namespace

void expectPaymentReport() {
  engine::settings::set(kPayerKey, currentRole());
  engine::settings::set(kPaidBeforeKey, g_player.rechargeTotal);
  engine::settings::save();
}

void onPaymentReported() {
  engine::settings::set(kPayerKey, "");
  engine::settings::save();
}

bool isPaymentReportPending() {
  const bool isPayer = engine::settings::text(kPayerKey) == currentRole();
  return isPayer && g_player.rechargeTotal > engine::settings::integer(kPaidBeforeKey);
}

}  // namespace Halvorn::GameNet
