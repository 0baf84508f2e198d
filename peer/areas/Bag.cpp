// What lies in the bag can be used and sold, and its room for equipment grows.
#include <algorithm>
#include <map>
#include <utility>

#include "peer/Area.h"
#include "peer/Battles.h"
#include "peer/Columns.h"
#include "peer/Reports.h"
#include "peer/Transaction.h"
#include "peer/areas/Skills.h"

namespace peer {
namespace {

void expand(Session& session, Reader& request) {
  constexpr uint32_t kMost = 25, kPrice = 25;
  request.u8();  // what grows
  uint8_t& expansions = session.role->bagExpansions;
  Transaction transaction(session);
  transaction.require(expansions < kMost && request.u8() == expansions, Refusal::NotPossible);
  transaction.addCost(ingots(kPrice * (expansions + 1)));
  if (!transaction.commit()) return;
  transaction.sendBalances();
  session.send(2, 34, Body().u8(1).u8(++expansions));
}

const Area::Use* useOf(uint16_t item) {
  for (const Area& area : areas()) {
    const auto use = std::ranges::find(area.uses, item, &Area::Use::item);
    if (use != area.uses.end()) return &*use;
  }
  return nullptr;
}

// A package holds one thing, and some need a key each: as many are opened as there are keys. A book teaches its skill;
// a drink refreshes; a ticket lets the role challenge a boss once more.
void use(Session& session, Reader& request) {
  enum Type { Drink = 1, Package = 2, Chest = 5, Book = 7 };
  Role& role = *session.role;
  const uint64_t uid = request.u64();
  const int32_t count = request.i32();
  const Item* pile = find(role.items, uid);
  if (!pile || count < 1) return session.refuse(Refusal::NotPossible);

  const uint16_t id = pile->id;
  const Row& row = session.world.tables["ItemBaseData"][id];
  const int type = row.number(ItemColumn::Type);
  const auto content = static_cast<uint16_t>(row.number(ItemColumn::GiftBoxItem)),
             key = static_cast<uint16_t>(row.number(ItemColumn::NeedItem));
  const uint32_t keys = key ? role.countOf(key) : UINT32_MAX;
  const uint32_t times = std::min(static_cast<uint32_t>(count), std::max(keys, 1u));
  const Area::Use* special = useOf(id);
  Transaction transaction(session);
  transaction.require(
      special || type == Drink || id == kBossTicket || ((type == Package || type == Chest || type == Book) && content),
      Refusal::NotPossible);
  const auto refusal = special && special->refuses ? special->refuses(session.world, role) : std::nullopt;
  transaction.require(!refusal, refusal.value_or(Refusal::NotPossible));
  transaction.addCost(item(id, times));
  if (key) transaction.addCost(item(key, times));
  if (type == Book) {
    transaction.addReward({Thing::Skill, content, times});
  } else if (content) {
    transaction.addReward(item(content, times));
  }
  if (special && special->holds) transaction.addReward(special->holds(session.world, role, times));
  if (!transaction.commit()) return;
  if (type == Drink) role.stamina += times * static_cast<uint32_t>(row.number(ItemColumn::ConsumeValue));
  if (id == kBossTicket) addBossAttempts(session, times);
  transaction.sendGainedThings();
  transaction.sendBalances();
  std::map<uint16_t, uint32_t> told;  // by item; clients have heard of the equipment
  for (const Gain& gain : transaction.gains()) {
    if (type != Book && gain.thing.kind == Thing::Item) told[gain.thing.id] += gain.thing.count;
  }
  Body reply;
  reply.u64(uid).u16(role.shortCountOf(id)).zeros(2).u8(static_cast<uint8_t>(told.size()));
  for (const auto& [found, number] : told) {
    reply.u16(found).u32(number).zeros(2);
  }
  session.send(2, 18, reply);
  if (type == Book) carry(session, transaction.gains());
  if (special && special->happens) special->happens(session, times);
}

// Beside the bottle that the table names, more medicine, some silver, and new shoes; those without a place are sold.
std::vector<Thing> travelBag(const World& world, const Role& role, uint32_t count) {
  constexpr uint16_t kMedicine = 501, kShoes = 1001;
  const uint32_t shoes = std::min(count, static_cast<uint32_t>(role.room()));
  return {item(kMedicine, 2 * count),
          silver(2000 * count + priceOf(world, Thing::Equipment, kShoes) * (count - shoes)),
          {Thing::Equipment, kShoes, shoes}};
}

std::optional<Refusal> needsRoom(const World&, const Role& role) {
  if (role.room() > 0) return {};
  return Refusal::BagFull;
}

uint32_t priceOf(const World& world, const Role& role, uint64_t uid) {
  const auto price = [&](Thing::Kind kind, const auto* object) {
    return object ? priceOf(world, kind, object->id) : 0;
  };
  return price(Thing::Item, find(role.items, uid)) + price(Thing::Equipment, find(role.equipment, uid)) +
         price(Thing::Hero, find(role.heroes, uid));
}

void sell(Session& session, Reader& request) {
  const Role& role = *session.role;
  Transaction transaction(session);
  for (int left = request.u16(); left > 0; --left) {
    request.u8();
    const uint64_t uid = request.u64();
    const uint16_t count = request.u16();
    const uint32_t price = priceOf(session.world, role, uid);
    const Equipment* piece = find(role.equipment, uid);
    transaction.require(price > 0 && count > 0 && (!piece || piece->isPlain()), Refusal::NotPossible);
    if (const Item* pile = find(role.items, uid)) {
      transaction.addCost(item(pile->id, count)).addReward(silver(price * count));
    } else {
      transaction.addCost(uid).addReward(silver(price));
    }
  }
  if (!transaction.commit()) return;
  transaction.sendLostThings();
  transaction.sendBalances();
}

void begin(World& world, Role& role) {
  constexpr uint16_t kSword = 101, kArmour = 301, kWine = 500, kStones = 502, kBox = 601, kKey = 602, kGem = 700;
  Random random(role.id);  // the same role begins the same, whatever goes on in the world
  for (const uint16_t piece : {kSword, kArmour}) {
    addEquipment(world, role, piece, random);
  }
  for (const auto& [thing, count] : {std::pair{kWine, 2u}, {kStones, 30u}, {kBox, 2u}, {kKey, 2u}, {kGem, 1u}}) {
    role.addItem(thing, count);
  }
}

const AddArea bag({
    .requestHandlers = {{2, 12, sell}, {2, 18, use}, {2, 34, expand}},
    .uses = {{.item = 605, .refuses = needsRoom, .holds = travelBag}},
    .onRoleCreated = begin,
    .fillPlayerRecord = [](const World&, const Role& role,
                           Record& record) { record.set<uint8_t>(487, role.bagExpansions); },
});

}  // namespace
}  // namespace peer
