#pragma once

#include <cstdint>

#include "Classes/GameLogic/Player.h"
#include "Classes/NetWork/Request.h"

// The shops of main id 12: the mall with its money tree, the honour shop of the arena, the VIP shop.
namespace Halvorn::GameNet {

// What lies in the shops now.
enum class GoodsOf : uint8_t { Mall = 10, HonourShop = 14, VipShop = 26 };
bool requestGoods(GoodsOf shop, Wait wait = Wait::None);
void requestStaleGoods(Wait wait);  // of all of them, unless they are known
// Those of yesterday: others lie there as soon as they are asked for, and a purchase names only the place.
void markGoodsStale();
// Other goods, for a price.
bool refreshMall();
bool refreshHonourShop();
bool refreshVipShop();
// All goods of the mall or of the honour shop.
bool buyAllOfMall();
bool buyAllOfHonourShop();

bool shakeMoneyTree(uint32_t times);

// Who pays leaves the game for it, and may lose the connection: the next login tells him of the credit that he has not
// heard of.
void expectPaymentReport();
void onPaymentReported();
bool isPaymentReportPending();

// Draws from what cannot be chosen: heroes, and with the same draw skill books. What comes is in Data::g_drops.
enum class Draw : uint32_t { ForSilver = 1, ForIngots = 2, TenForIngots = 3 };
struct AskedDraw {
  Draw kind;
  uint32_t ingots;  // that the player had
};
bool draw(Draw kind, Wait wait);  // the answer is about an AskedDraw

}  // namespace Halvorn::GameNet
