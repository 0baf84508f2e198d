// What lies in the bag can be sold, at the price of its table.
#include "peer/Area.h"
#include "peer/Deal.h"

namespace peer {
namespace {

// None for what nobody buys.
uint32_t priceOf(const World& world, const Role& role, uint64_t uid) {
  const auto price = [&](const char* table, const auto* object, size_t column) {
    return object ? static_cast<uint32_t>(world.tables[table][object->id].number(column)) : 0;
  };
  // A lookup that finds nothing adds 0, so the sum is the price from the list that holds the uid,
  // and 0 if none does.
  return price("ItemBaseData", find(role.items, uid), 7) + price("EquipBaseData", find(role.equipment, uid), 36) +
         price("HeroBaseData", find(role.heroes, uid), 4);
}

void sell(Session& session, Reader& request) {
  const Role& role = *session.role;
  Deal deal(session);
  for (int left = request.u16(); left > 0; --left) {
    // This byte is unused, but must be read so that the uid and the count after it are read from
    // the right place.
    request.u8();
    const uint64_t uid = request.u64();
    const uint16_t count = request.u16();
    const uint32_t price = priceOf(session.world, role, uid);
    deal.needs(price > 0 && count > 0, Refusal::NotPossible);
    if (const Item* pile = find(role.items, uid)) {
      // The uid only identifies the kind of item here, as the deal takes the count by item id.
      // Three pieces at a price of 50 bring 150 silver.
      deal.takes(item(pile->id, count)).gives(silver(price * count));
    } else {
      // Equipment and heroes are sold singly, so the count only has to be above 0 and doesn't
      // multiply the price.
      deal.takes(uid).gives(silver(price));
    }
  }
  if (!deal.done()) return;
  deal.reportLosses();
  deal.reportMoney();
}

const AddArea sale({.answers = {{2, 12, sell}}});

}  // namespace
}  // namespace peer
