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

// Sub ids of requests, and of their replies. SellThings has no reply of its own: the client only receives the changes
// of the bag and the balances.
enum PlayerRequest : uint8_t { SellThings = 12, UseItem = 18, ExpandBag = 34 };

// --- Room ---

void expandBag(Session& session, Reader& request) {
  constexpr uint8_t kMaxExpansions = 25;
  constexpr uint32_t kFirstPrice = 25;  // ingots
  constexpr uint8_t kDone = 1;
  request.u8();  // ignored: 1 for the bag
  uint8_t& expansions = session.role->bagExpansions;
  if (expansions >= kMaxExpansions) return session.refuse(Refusal::NotPossible);

  // The client sends the number of expansions for which it has shown the price.
  const uint8_t shownExpansions = request.u8();
  const bool isShownPriceRight = shownExpansions == expansions;
  const uint32_t price = kFirstPrice * (expansions + 1);
  Transaction transaction(session);
  transaction.require(isShownPriceRight, Refusal::NotPossible).addCost(ingots(price));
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

// An item that the player uses, with its effects.
struct UsedItem {
  enum Type { Drink = 1, Package = 2, Chest = 5, SkillBook = 7 };

  uint16_t id;
  int type;
  uint16_t content;  // id of an item or skill, or 0
  uint16_t key;      // id of the necessary key, or 0
  uint32_t stamina;  // stamina that a drink gives

  // Effects that an area has added to the item, or null.
  const Area::ItemEffects* addedEffects;
};

UsedItem describeItem(const World& world, uint16_t itemId) {
  const Row& row = world.tables["ItemBaseData"][itemId];
  return {.id = itemId,
          .type = row.number(ItemColumn::Type),
          .content = idAt(row, ItemColumn::Content),
          .key = idAt(row, ItemColumn::Key),
          .stamina = amountAt(row, ItemColumn::ConsumeValue),
          .addedEffects = findAddedEffects(itemId)};
}

// Returns why the player can't use the item, or nothing if he can.
std::optional<Refusal> findRefusal(const World& world, const Role& role, const UsedItem& usedItem) {
  const bool canHaveContent =
      usedItem.type == UsedItem::Package || usedItem.type == UsedItem::Chest || usedItem.type == UsedItem::SkillBook;
  const bool hasContent = canHaveContent && usedItem.content != 0;
  const bool hasEffect = usedItem.type == UsedItem::Drink || usedItem.id == kBossTicket || usedItem.addedEffects;
  if (!hasContent && !hasEffect) return Refusal::NotPossible;

  // The area that has added effects to the item can refuse its use.
  if (usedItem.addedEffects && usedItem.addedEffects->findRefusal) {
    return usedItem.addedEffects->findRefusal(world, role);
  }
  return {};
}

// Returns everything that the player finds in `count` items of this kind.
std::vector<Thing> contentOf(const World& world, const Role& role, const UsedItem& usedItem, uint32_t count) {
  std::vector<Thing> things;
  if (usedItem.type == UsedItem::SkillBook) {
    things.push_back({Thing::Skill, usedItem.content, count});
  } else if (usedItem.content != 0) {
    things.push_back(item(usedItem.content, count));
  }
  if (usedItem.addedEffects && usedItem.addedEffects->extraContent) {
    const std::vector<Thing> extraThings = usedItem.addedEffects->extraContent(world, role, count);
    things.insert(things.end(), extraThings.begin(), extraThings.end());
  }
  return things;
}

// Returns how many items the player uses if he has requested to use `requestedCount`. With too few keys, he opens as
// many chests as he has keys.
uint32_t usableCount(const Role& role, const UsedItem& usedItem, uint32_t requestedCount) {
  const bool needsKeys = usedItem.key != 0;
  if (!needsKeys) return requestedCount;
  const uint32_t keys = role.countOf(usedItem.key);
  if (keys == 0) return 1;  // the transaction refuses to open this chest, because its key is missing
  return std::min(requestedCount, keys);
}

// Sends the reply to a request to use items: the number of items that remain in the pile, and the items that the player
// has gained. Other gains aren't in the reply. The client has already received them in another message.
void sendUseReply(Session& session, uint64_t pileUid, const UsedItem& usedItem, const std::vector<Gain>& gains) {
  std::map<uint16_t, uint32_t> gainedItems;  // number of items, by id
  for (const Gain& gain : gains) {
    const bool isShown = usedItem.type != UsedItem::SkillBook;  // clients show no gained items for skill books
    if (isShown && gain.thing.kind == Thing::Item) gainedItems[gain.thing.id] += gain.thing.count;
  }

  const uint16_t remainingCount = session.role->cappedCountOf(usedItem.id);
  Body reply;
  reply.u64(pileUid).u16(remainingCount).zeros(2).u8(static_cast<uint8_t>(gainedItems.size()));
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

  const UsedItem usedItem = describeItem(session.world, pile->id);
  const std::optional<Refusal> refusal = findRefusal(session.world, role, usedItem);
  if (refusal) return session.refuse(*refusal);

  const uint32_t count = usableCount(role, usedItem, static_cast<uint32_t>(requestedCount));
  Transaction transaction(session);
  transaction.addCost(item(usedItem.id, count)).addReward(contentOf(session.world, role, usedItem, count));
  if (usedItem.key != 0) transaction.addCost(item(usedItem.key, count));
  if (!transaction.commit()) return;

  if (usedItem.type == UsedItem::Drink) role.stamina += count * usedItem.stamina;
  if (usedItem.id == kBossTicket) addBossAttempts(session, count);

  // Clients need the gained things before the reply, because its handler shows them.
  transaction.sendGainedThings();
  transaction.sendBalances();
  sendUseReply(session, pileUid, usedItem, transaction.gains());

  if (usedItem.type == UsedItem::SkillBook) useBetterSkills(session, transaction.gains());
  if (usedItem.addedEffects && usedItem.addedEffects->applyEffect) usedItem.addedEffects->applyEffect(session, count);
}

// --- The travel bag: an item with several things ---

constexpr uint16_t kTravelBag = 605;

// Returns what the player finds in `count` travel bags, in addition to the medicine from their table row: more
// medicine, silver, and one pair of shoes in each. If the role has no room for all shoes, it gets silver for the
// others.
std::vector<Thing> travelBagContent(const World& world, const Role& role, uint32_t count) {
  constexpr uint16_t kMedicine = 501, kShoes = 1001;
  constexpr uint32_t kMedicinePerBag = 2, kSilverPerBag = 2000;
  const uint32_t keptShoes = std::min(count, static_cast<uint32_t>(role.freeEquipmentSlots()));
  const uint32_t soldShoes = count - keptShoes;
  const uint32_t silverForShoes = soldShoes * sellPriceOf(world, Thing::Equipment, kShoes);
  return {item(kMedicine, kMedicinePerBag * count),
          silver(kSilverPerBag * count + silverForShoes),
          {Thing::Equipment, kShoes, keptShoes}};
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
  if (const Hero* hero = find(role.heroes, uid)) return sellPriceOf(world, Thing::Hero, hero->id);
  const Equipment* piece = find(role.equipment, uid);
  const bool isSellablePiece = piece && piece->isPlain();
  return isSellablePiece ? sellPriceOf(world, Thing::Equipment, piece->id) : 0;
}

void sellThings(Session& session, Reader& request) {
  const Role& role = *session.role;
  const uint16_t soldObjects = request.u16();
  Transaction transaction(session);
  for (int i = 0; i < soldObjects; ++i) {
    request.u8();  // ignored: the kind, because the uid is enough to find the object
    const uint64_t uid = request.u64();
    const uint16_t count = request.u16();  // 1 for all objects except items
    const uint32_t price = findSellPrice(session.world, role, uid);
    transaction.require(price > 0 && count > 0, Refusal::NotPossible);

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
