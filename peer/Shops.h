#pragma once

#include <optional>
#include <span>
#include <vector>

#include "peer/Session.h"
#include "peer/States.h"
#include "peer/Things.h"

// Shops whose offers the server chooses. An area stores the offers of its shop in the role, sends them with
// offerList(), and sells them with sellOffers().
namespace peer {

// An offer in a shop: a number of equal goods. The player buys all of them at once, and the price is for all. Only in
// the season's shop, he buys the goods one by one, and the price is for each.
//
// Stored offers keep their price until midnight. If the prices of all offers change in a new version, rename the field
// in which the area stores them. Then the old offers in the roles' files are ignored.
struct Offer {
  uint8_t kind = 0;  // Thing::Kind of the goods
  uint16_t id = 0;
  uint16_t stock = 0;  // number of goods, or 0 if sold out
  // Thing::Kind of the currency. 0 stands for the points of the season, which have no Thing::Kind.
  uint8_t money = 0;
  uint32_t price = 0;
  // For a discounted offer, its price in tenths of the usual price: 8 stands for 80 percent. 0 without a discount.
  uint8_t discount = 0;
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Offer, kind, id, stock, money, price, discount)
};

// --- Choosing offers ---

// Returns whether the player can use such an item. This is false only for breakthrough stones, if no breakthrough is
// possible: it must turn one of his heroes into another one that he doesn't own yet.
bool isUseful(const World& world, const Role& role, uint16_t item);
// Returns whether the player's level is so high that he finds much better equipment in battles than this piece. Pieces
// of the best quality are never outgrown.
bool isOutgrown(const World& world, const Role& role, uint16_t piece);
// Returns whether the goods of an offer are useful and not outgrown. A shop with fixed offers shows useless offers as
// sold out, so that each offer keeps its number.
bool isUseful(const World& world, const Role& role, const Offer& offer);

// Chooses up to `count` different offers that are useful for the player, at random. Some of them get a discount.
std::vector<Offer> chooseOffers(World& world, const Role& role, std::span<const Offer> offers, size_t count);

// Returns the price in ingots for new offers in a shop, or nothing if the player can't get any more today. Each time,
// they cost more: `restocks` is the number of times that the player has bought new offers today, including this one.
// `shop` is 1 for the mall and 2 for the arena.
std::optional<uint32_t> restockPrice(const World& world, int shop, int restocks);

// --- Messages ---

// Returns the number of offers and their records, as the messages of all shops contain them.
Body offerList(std::span<const Offer> offers);

// Handles a request to buy one offer or all. The reply has the main id 12 and this sub id.
void sellOffers(Session& session, Reader& request, std::vector<Offer>& offers, uint8_t subId);

// --- Treasures ---

// Lets the player buy in the mall's shop of treasures until midnight. Without an invitation, he needs a high VIP level.
// Defined in areas/Mall.cpp.
void inviteToTreasures(Role& role);

}  // namespace peer
