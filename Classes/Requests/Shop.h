#pragma once

#include <cstdint>

#include "Classes/GameLogic/Player.h"
#include "Classes/NetWork/Request.h"

// Requests about the shops, draws and recharges (main id 12). Functions that return a bool return whether the request
// was sent; see Request::Send.
namespace Halvorn::GameNet {

// --- Shops whose goods the server chooses: the mall, the arena's shop (where honour is the currency) and the VIP shop

enum class GoodsOf : uint8_t { Mall = 10, HonourShop = 14, VipShop = 26 };

// Requests the current goods of a shop.
bool requestGoods(GoodsOf shop, Wait wait = Wait::None);

// Requests the goods of all shops, if they are outdated.
void requestStaleGoods(Wait wait);

// Marks the goods of all shops as outdated and removes them, because a new day may have begun. The server then has
// other goods, but a purchase names only their place in the shop: the player would buy something else than he has seen.
void markGoodsStale();

// These functions pay for other goods.
bool refreshMall();
bool refreshHonourShop();
bool refreshVipShop();

// These functions buy all goods of a shop.
bool buyAllOfMall();
bool buyAllOfHonourShop();

// Buys silver from the mall's money tree, once or several times.
bool shakeMoneyTree(uint32_t times);

// --- Draws, which bring heroes and skill books at random

enum class Draw : uint32_t { ForSilver = 1, ForIngots = 2, TenForIngots = 3 };

// Requests a draw. The heroes and books arrive before the reply, and are listed in Data::g_drops.
bool draw(Draw kind, Wait wait);
// Request context of the draw: the client keeps it with the request, because the reply doesn't repeat it.
struct AskedDraw {
  Draw kind;
  uint32_t ingots;  // the player's ingots before the request
};

// --- Recharges
//
// To pay, the player leaves the game, and its connection can get lost. Then the server's report of the payment is lost,
// too. So the client remembers that it expects this report. If the recharge has arrived by the next login, the client
// reports it then.

// Remembers that the role is about to pay.
void expectPaymentReport();
// Forgets that a report is expected.
void onPaymentReported();
// Returns whether the role has recharged since expectPaymentReport(), without a report.
bool isPaymentReportPending();

}  // namespace Halvorn::GameNet
