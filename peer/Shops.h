#pragma once

#include <optional>
#include <span>
#include <vector>

#include "peer/Session.h"
#include "peer/States.h"
#include "peer/Things.h"

namespace peer {

// What lies in one place of a shop. An area keeps them in the role, and tells them and sells them with what stands
// below. They keep their price until midnight: where all prices change, a new name for the area's field leaves behind
// what lies in the roles' files.
struct Offer {
  uint8_t kind = 0;  // Thing::Item and so on
  uint16_t id = 0;
  uint16_t stock = 0;
  uint8_t money = 0;  // Thing::Silver and so on
  uint32_t price = 0;
  uint8_t discount = 0;  // tenths of the former price; 0: the full one
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Offer, kind, id, stock, money, price, discount)
};

// Nobody needs breakthrough stones whose heroes have become all that they can.
bool isUseful(const World& world, const Role& role, uint16_t item);
// Whether the player finds much better equipment in every battle. Nothing is better than the best.
bool isOutgrown(const World& world, const Role& role, uint16_t piece);
// Neither useless nor outgrown. A shop whose goods stay the same shows the others as sold out, so that each keeps its
// place.
bool isUseful(const World& world, const Role& role, const Offer& ware);
// So many of the useful ones, each at most once; some of them are cheaper today.
std::vector<Offer> choose(World& world, const Role& role, std::span<const Offer> wares, size_t count);

// What the next refresh of the day costs, in ingots: of the mall's goods (1) or the arena's (2). None when there is
// none.
std::optional<uint32_t> refreshPrice(const World& world, int shop, int number);

// Their number and records, as all shops send them. The goods are numbered from 1.
Body goodsList(std::span<const Offer> goods);

// Sells what the request asks for: goods and how many lie there, or all (0xFFFF). The answer goes out by the same id.
void sell(Session& session, Reader& request, std::vector<Offer>& goods, uint8_t subId);

// Lets somebody buy treasures until midnight, whatever his VIP level is.
void inviteToTreasures(Role& role);

}  // namespace peer
