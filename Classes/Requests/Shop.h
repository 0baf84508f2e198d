#pragma once

#include <cstdint>

#include "Classes/GameLogic/Player.h"
#include "Classes/NetWork/Request.h"

// Requests about the shops, draws and recharges (main id 12). Functions that return a bool return whether the request
// was sent; see Request::Send.
namespace Halvorn::GameNet {

// --- Shops whose goods the server chooses: the mall, the arena's shop (where honour is the currency) and the VIP shop

// Shops whose goods can be requested. The values are the sub ids of these requests.
enum class GoodsOf : uint8_t { Mall = 10, HonourShop = 14, VipShop = 26 };

// Requests the current goods of a shop.
bool requestGoods(GoodsOf shop, Wait wait = Wait::None);

// Requests the goods of all shops, if they are outdated.
void requestStaleGoods(Wait wait);

// Removes the goods of all shops, and marks them as outdated. Called when a new day may have begun, because the server
// then has other goods. A request for a purchase contains only the place of the goods in the shop. If the player still
// saw the old goods, he would get something else than he has chosen.
void markGoodsStale();

// Each of these functions replaces the goods of a shop by new ones, which the player pays for.
bool refreshMall();
bool refreshHonourShop();
bool refreshVipShop();

// Each of these functions buys all goods of a shop.
bool buyAllOfMall();
bool buyAllOfHonourShop();

// Buys silver from the mall's money tree, once or several times.
bool shakeMoneyTree(uint32_t times);

// --- Draws, which bring heroes and skill books at random

enum class Draw : uint32_t { ForSilver = 1, ForIngots = 2, TenForIngots = 3 };

// Requests a draw. The heroes and books arrive before the reply, and are listed in Data::g_drops.
bool requestDraw(Draw kind, Wait wait);
// Request context of requestDraw: a value that the client keeps with the request, because the reply doesn't repeat it.
struct RequestedDraw {
  Draw kind;
  uint32_t ingots;  // the player's ingots before the request
};

// --- Recharges
//
// After a recharge, the server sends a *payment report*, and the client tells the player that the recharge has arrived.
// But while the player pays, he isn't in the game. If the connection is lost meanwhile, the report is lost, too. So the
// client stores that it expects a report. At the next login, it checks whether the role has more recharges than before,
// and tells the player then.

// Call this before the player pays for a recharge. From then on, the client expects a payment report.
void expectPaymentReport();
// Call this when the payment report has arrived.
void onPaymentReported();
// Returns whether the player has recharged since the last expectPaymentReport(), but hasn't got the payment report.
bool isPaymentReportPending();

}  // namespace Halvorn::GameNet
