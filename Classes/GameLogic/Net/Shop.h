#pragma once

#include <cstdint>
#include <functional>

#include "Classes/GameLogic/Player.h"
#include "Classes/NetWork/Reader.h"

// The shops of main id 12: the mall with its money tree, the honour shop of the arena, the VIP shop.
namespace Halvorn::GameNet {

// What lies in the shops now.
enum class GoodsOf : uint8_t { Mall = 10, HonourShop = 14, VipShop = 26 };
bool askForGoods(GoodsOf shop);
// Other goods, for a price.
bool refreshMall();
bool refreshHonourShop();
bool refreshVipShop();
// All goods of the mall or of the honour shop.
bool buyAllOfMall();
bool buyAllOfHonourShop();

// The reply of every shop of this kind: one of the goods, of which so many are left; or all, and so many things have
// come.
void readPurchase(Net::Reader& in, Data::CPlayer::ShopGoods& goods, uint32_t tipText);

bool shakeMoneyTree(uint32_t times);

// Draws from what cannot be chosen: heroes, and with the same draw skill books. What comes is in Data::g_drops.
enum class Draw : uint32_t { ForSilver = 1, ForIngots = 2, TenForIngots = 3 };
bool draw(Draw kind);

// For open screens that do something with an answer. They empty it on leaving. Without the book draw it is heroes that
// are shown.
inline std::function<void()> g_treeShaken, g_booksDrawn;

}  // namespace Halvorn::GameNet
