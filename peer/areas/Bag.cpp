// The bag: using items, selling things, and paying for more room.
//
// - Packages and chests contain an item, and skill books a skill. Some chests need a key. Drinks give stamina, and boss
//   tickets give attempts against bosses. Other areas can add more effects to an item (see Area::itemEffects).
// - The player can sell items, unworn equipment and heroes outside the lineup for silver.
// - The bag has room for a limited number of pieces of equipment. The player can expand it for ingots, and each
//   expansion costs more than the one before.
#include "peer/areas/Bag.h"

#include <algorithm>
#include <map>
#include <optional>
#include <utility>
#include <vector>

#include "peer/Area.h"
#include "peer/Battles.h"
#include "peer/Columns.h"
#include "peer/Reports.h"
#include "peer/Transaction.h"
#include "peer/areas/Cells.h"
#include "peer/areas/Skills.h"

namespace peer {
namespace {

// Sub ids of requests, and of their replies. SellThings has no reply of its own: the client receives the lost things.
enum PlayerRequest : uint8_t { SellThings = 12, UseItem = 18, ExpandBag = 34 };

// --- Room ---

void expandBag(Session& session, Reader& request) {
  constexpr uint8_t kMaxExpansions = 25;
  constexpr uint32_t kFirstPrice = 25;  // ingots
  constexpr uint8_t kDone = 1;
  request.u8();  // always 1
  uint8_t& expansions = session.role->bagExpansions;
  if (expansions >= kMaxExpansions) return session.refuse(Refusal::NotPossible);

  // The price depends on the number of expansions. If the client has sent another number, the player has seen another
  // price, so the request is refused.
  const uint8_t expansionsSeen = request.u8();
  const uint32_t price = kFirstPrice * (expansions + 1);
  Transaction transaction(session);
  transaction.require(expansionsSeen == expansions, Refusal::NotPossible).addCost(ingots(price));
  if (!transaction.commit()) return;

  ++expansions;
  transaction.sendBalances();
  session.send(2, ExpandBag, Body().u8(kDone).u8(expansions));
}

// --- Using items ---

// Returns the effects that an area has added to an item, or null if there are none.
const Area::ItemEffects* findAddedEffects(uint16_t itemId) {
  for (const Area& area : areas()) {
    const auto effects = std::ranges::find(area.itemEffects, itemId, &Area::ItemEffects::item);
    if (effects != area.itemEffects.end()) return &*effects;
  }
  return nullptr;
}

// Description of an item that the player uses.
struct UsedItem {
  enum Type { Drink = 1, Package = 2, Chest = 5, SkillBook = 7 };

  uint16_t id;
  int type;
  uint16_t content;  // id of the item or skill that is in it, or 0
  uint16_t key;      // id of the item that opens it, or 0
  uint32_t stamina;  // stamina that a drink gives

  // Effects that an area has added, or null.
  const Area::ItemEffects* addedEffects;
};

UsedItem usedItem(const World& world, uint16_t itemId) {
  const Row& row = world.tables["ItemBaseData"][itemId];
  return {.id = itemId,
          .type = row.number(ItemColumn::Type),
          .content = idAt(row, ItemColumn::Content),
          .key = idAt(row, ItemColumn::Key),
          .stamina = amountAt(row, ItemColumn::ConsumeValue),
          .addedEffects = findAddedEffects(itemId)};
}

// Returns why the player can't use the item, or nothing if he can.
std::optional<Refusal> findRefusal(const World& world, const Role& role, const UsedItem& used) {
  const bool isContainer =
      used.type == UsedItem::Package || used.type == UsedItem::Chest || used.type == UsedItem::SkillBook;
  const bool hasContent = isContainer && used.content != 0;
  const bool hasEffect = used.type == UsedItem::Drink || used.id == kBossTicket || used.addedEffects;
  if (!hasContent && !hasEffect) return Refusal::NotPossible;

  const bool hasConditions = used.addedEffects && used.addedEffects->findRefusal;
  if (!hasConditions) return {};
  return used.addedEffects->findRefusal(world, role);
}

// Returns everything that is in `count` of the items.
std::vector<Thing> contentOf(const World& world, const Role& role, const UsedItem& used, uint32_t count) {
  std::vector<Thing> things;
  if (used.type == UsedItem::SkillBook) {
    things.push_back({Thing::Skill, used.content, count});
  } else if (used.content) {
    things.push_back(item(used.content, count));
  }
  if (used.addedEffects && used.addedEffects->extraContent) {
    const std::vector<Thing> extraThings = used.addedEffects->extraContent(world, role, count);
    things.insert(things.end(), extraThings.begin(), extraThings.end());
  }
  return things;
}

// Sends the reply to a request to use items: the number of items left in the pile, and the items that the player has
// gained. The reply has no room for other gains, which the client has already received in another message. Clients show
// no gained items for skill books.
void sendUseReply(Session& session, uint64_t pileUid, const UsedItem& used, const std::vector<Gain>& gains) {
  std::map<uint16_t, uint32_t> gainedItems;  // number of items, by id
  for (const Gain& gain : gains) {
    const bool isListed = used.type != UsedItem::SkillBook && gain.thing.kind == Thing::Item;
    if (isListed) gainedItems[gain.thing.id] += gain.thing.count;
  }

  Body reply;
  reply.u64(pileUid).u16(session.role->cappedCountOf(used.id)).zeros(2).u8(static_cast<uint8_t>(gainedItems.size()));
  for (const auto& [itemId, count] : gainedItems) {
    reply.u16(itemId).u32(count).zeros(2);
  }
  session.send(2, UseItem, reply);
}

void useItem(Session& session, Reader& request) {
  Role& role = *session.role;
  const uint64_t pileUid = request.u64();
  const int32_t requestedCount = request.i32();
  const Item* pile = find(role.items, pileUid);
  if (!pile || requestedCount < 1) return session.refuse(Refusal::NotPossible);

  const UsedItem used = usedItem(session.world, pile->id);
  const std::optional<Refusal> refusal = findRefusal(session.world, role, used);
  if (refusal) return session.refuse(*refusal);

  // A player with too few keys opens as many chests as he has keys. Without any key, the count is 1, so that the
  // transaction refuses the request because of the missing key.
  auto count = static_cast<uint32_t>(requestedCount);
  if (used.key) count = std::min(count, std::max(role.countOf(used.key), 1u));

  Transaction transaction(session);
  transaction.addCost(item(used.id, count)).addReward(contentOf(session.world, role, used, count));
  if (used.key) transaction.addCost(item(used.key, count));
  if (!transaction.commit()) return;

  if (used.type == UsedItem::Drink) role.stamina += count * used.stamina;
  if (used.id == kBossTicket) addBossAttempts(session, count);
  transaction.sendGainedThings();
  transaction.sendBalances();
  sendUseReply(session, pileUid, used, transaction.gains());
  if (used.type == UsedItem::SkillBook) useBetterSkills(session, transaction.gains());
  if (used.addedEffects && used.addedEffects->applyEffect) used.addedEffects->applyEffect(session, count);
}

// --- The travel bag: an item with several things ---

constexpr uint16_t kTravelBag = 605;

// Returns the things in `count` travel bags, except for one medicine in each, which is the usual content from the
// bag's table row. If the role has no room for all shoes, it gets silver for the others.
std::vector<Thing> travelBagContent(const World& world, const Role& role, uint32_t count) {
  constexpr uint16_t kMedicine = 501, kShoes = 1001;
  constexpr uint32_t kSilver = 2000;
  const uint32_t keptShoes = std::min(count, static_cast<uint32_t>(role.freeEquipmentSlots()));
  const uint32_t soldShoes = count - keptShoes;
  const uint32_t silverForShoes = soldShoes * sellPriceOf(world, Thing::Equipment, kShoes);
  return {item(kMedicine, 2 * count), silver(kSilver * count + silverForShoes), {Thing::Equipment, kShoes, keptShoes}};
}

std::optional<Refusal> refuseWithoutRoom(const World&, const Role& role) {
  if (role.freeEquipmentSlots() > 0) return {};
  return Refusal::BagFull;
}

// --- Selling ---

// Returns the silver that the player gets for the object with this uid: a hero, a piece of equipment or one item of a
// pile. Returns 0 if he can't sell it.
uint32_t findSellPrice(const World& world, const Role& role, uint64_t uid) {
  if (const Item* pile = find(role.items, uid)) return sellPriceOf(world, Thing::Item, pile->id);
  if (const Equipment* piece = find(role.equipment, uid)) return sellPriceOf(world, Thing::Equipment, piece->id);
  if (const Hero* hero = find(role.heroes, uid)) return sellPriceOf(world, Thing::Hero, hero->id);
  return 0;
}

void sellThings(Session& session, Reader& request) {
  const Role& role = *session.role;
  const uint16_t entryCount = request.u16();
  Transaction transaction(session);
  for (int i = 0; i < entryCount; ++i) {
    request.u8();  // kind of the sold thing
    const uint64_t uid = request.u64();
    const uint16_t count = request.u16();
    const uint32_t price = findSellPrice(session.world, role, uid);
    const Equipment* piece = find(role.equipment, uid);
    const bool isSellable = price > 0 && (!piece || piece->isPlain());
    transaction.require(isSellable && count > 0, Refusal::NotPossible);

    const Item* pile = find(role.items, uid);
    if (pile) {
      transaction.addCost(item(pile->id, count)).addReward(silver(price * count));
    } else {
      transaction.addCost(uid).addReward(silver(price));
    }
  }
  if (!transaction.commit()) return;

  transaction.sendLostThings();
  transaction.sendBalances();
}

// --- New roles ---

void addFirstThings(World& world, Role& role) {
  constexpr uint16_t kSword = 101, kArmour = 301;
  constexpr uint16_t kWine = 500, kIronSand = 502, kChest = 601, kKey = 602, kGem = 700;

  // The properties of the pieces depend only on the role's id, and not on what has happened in the world before.
  Random random(role.id);
  addEquipment(world, role, kSword, random);
  addEquipment(world, role, kArmour, random);

  role.addItem(kWine, 2);
  role.addItem(kIronSand, 30);
  role.addItem(kChest, 2);
  role.addItem(kKey, 2);
  role.addItem(kGem, 1);
}

void fillPlayerRecord(const World&, const Role& role, Record& record) {
  constexpr size_t kOffset = 487;
  record.set<uint8_t>(kOffset, role.bagExpansions);
}

const AddArea bag({
    .requestHandlers = {{2, SellThings, sellThings}, {2, UseItem, useItem}, {2, ExpandBag, expandBag}},
    .itemEffects = {{.item = kTravelBag, .findRefusal = refuseWithoutRoom, .extraContent = travelBagContent}},
    .onRoleCreated = addFirstThings,
    .fillPlayerRecord = fillPlayerRecord,
});

}  // namespace
}  // namespace peer
