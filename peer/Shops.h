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

// An offer in a shop: a number of equal goods. The player buys all of them at once for the price. Only in the season's
// shop, he buys them one by one.
//
// Stored offers keep their price until midnight. If the prices of all offers change in a new version, rename the field
// in which the area stores them. Then the old offers in the roles' files are ignored.
struct Offer {
  uint8_t kind = 0;  // Thing::Kind of the goods
  uint16_t id = 0;
  uint16_t stock = 0;  // 0 if sold out
  uint8_t money = 0;   // currency: a Thing::Kind
  uint32_t price = 0;
  uint8_t discount = 0;  // tenths of the usual price
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Offer, kind, id, stock, money, price, discount)
};

// --- Choosing offers ---

// Returns whether the player can use such an item. Only breakthrough stones can be useless: when no hero can become
// another one that the player doesn't own yet.
bool isUseful(const World& world, const Role& role, uint16_t item);
// Returns whether a piece of equipment is much worse than those that the player finds in battles. Pieces of the best
// quality never are.
bool isOutgrown(const World& world, const Role& role, uint16_t piece);
// Returns whether the goods of an offer are useful and not outgrown. A shop with fixed offers shows useless ones as
// sold out, so that each offer keeps its number.
bool isUseful(const World& world, const Role& role, const Offer& offer);

// Chooses up to `count` different offers that are useful for the player, at random. Some of them get a discount.
std::vector<Offer> chooseOffers(World& world, const Role& role, std::span<const Offer> offers, size_t count);

// Returns the price in ingots for new offers in a shop, or nothing if the player can't get any more today. `shop` is 1
// for the mall and 2 for the arena. `number` counts the player's purchases of new offers on this day, including this
// one.
std::optional<uint32_t> restockPrice(const World& world, int shop, int number);

// --- Messages ---

// Returns the number of offers and their records, as the messages of all shops contain them.
Body offerList(std::span<const Offer> offers);

// Handles a request to buy one offer or all. The reply has the main id 12 and this sub id.
void sellOffers(Session& session, Reader& request, std::vector<Offer>& offers, uint8_t subId);

// --- Treasures ---

// Opens the mall's shop of treasures for the player until midnight. Otherwise, only players with a high VIP level can
// buy there.
void inviteToTreasures(Role& role);

}  // namespace peer
