#include "peer/Transaction.h"

#include <algorithm>
#include <span>

#include "peer/Area.h"
#include "peer/Recharges.h"
#include "peer/Reports.h"

namespace peer {
namespace {

// Kinds of lost objects, as message 2/13 numbers them.
enum LostKind : uint8_t { LostItem = 0, LostEquipment = 1, LostSkill = 2, LostHero = 3 };

// Returns the reason of the refusal if the player has too little of a price.
Refusal refusalForMissing(Thing::Kind kind) {
  switch (kind) {
    case Thing::Ingots:
      return Refusal::TooFewIngots;
    case Thing::Silver:
      return Refusal::TooLittleSilver;
    case Thing::Item:
      return Refusal::TooFewItems;
    default:
      return Refusal::TooFewPoints;
  }
}

bool isIngotsOrSilver(const Thing& thing) { return thing.kind == Thing::Ingots || thing.kind == Thing::Silver; }

}  // namespace

// --- Before commit() ---

Transaction& Transaction::require(bool condition, Refusal refusal) {
  if (!condition && !refusal_) refusal_ = refusal;
  return *this;
}

Transaction& Transaction::addCost(const Thing& price) {
  // pay() needs the item's pile, but the player needn't own an item that costs him nothing.
  if (price.count == 0) return *this;

  const auto isSameThing = [&](const Thing& other) { return other.kind == price.kind && other.id == price.id; };
  const auto earlierPrice = std::ranges::find_if(prices_, isSameThing);
  if (earlierPrice == prices_.end()) {
    prices_.push_back(price);
  } else {
    // With 32 bits, a very high sum would begin at 0 again, and the player would pay too little.
    const uint64_t sum = uint64_t{earlierPrice->count} + price.count;
    earlierPrice->count = static_cast<uint32_t>(std::min<uint64_t>(sum, UINT32_MAX));
  }
  return *this;
}

Transaction& Transaction::addCost(uint64_t uid) {
  paidObjects_.push_back(uid);
  return *this;
}

Transaction& Transaction::addReward(const Thing& thing) {
  if (thing.count > 0) rewards_.push_back(thing);
  return *this;
}

Transaction& Transaction::addReward(const std::vector<Thing>& things) {
  for (const Thing& thing : things) {
    addReward(thing);
  }
  return *this;
}

Transaction& Transaction::sendStatsLater() {
  hasStatsInReply_ = false;
  return *this;
}

// --- commit() ---

bool Transaction::commit() {
  checkCosts();
  checkRoomInBag();
  if (refusal_) {
    session_.refuse(*refusal_);
    return false;
  }

  for (const Thing& price : prices_) {
    pay(price);
  }
  for (const uint64_t uid : paidObjects_) {
    giveAway(uid);
  }
  const bool areHeroesLost = std::ranges::find(losses_, LostHero, &Loss::kind) != losses_.end();
  if (areHeroesLost) callAreas(&Area::onHeroesRemoved, session_);

  giveRewards();
  return true;
}

void Transaction::checkCosts() {
  for (const Thing& price : prices_) {
    require(canPay(price), refusalForMissing(price.kind));
  }

  // Nobody can pay twice with the same object.
  std::ranges::sort(paidObjects_);
  const bool hasDuplicates = std::ranges::adjacent_find(paidObjects_) != paidObjects_.end();
  require(!hasDuplicates, Refusal::NotPossible);

  const bool canGiveAll = std::ranges::all_of(paidObjects_, [&](uint64_t uid) { return canGiveAway(uid); });
  require(canGiveAll, Refusal::NotPossible);
}

// Only equipment needs room in the bag.
void Transaction::checkRoomInBag() {
  size_t newPieces = 0;
  for (const Thing& reward : rewards_) {
    if (reward.kind == Thing::Equipment) newPieces += reward.count;
  }

  // Every object that the player gives away counts as a free slot, although heroes and skills don't take up any. This
  // makes no difference, because no exchange gives equipment for heroes or skills.
  const size_t freedSlots = paidObjects_.size();
  require(newPieces <= session_.role->freeEquipmentSlots() + freedSlots, Refusal::BagFull);
}

bool Transaction::canPay(const Thing& price) const {
  const uint32_t* balance = findBalance(*session_.role, price.kind);
  if (balance) return *balance >= price.count;
  if (price.kind != Thing::Item) throw std::logic_error("only items and money can be a price");
  return session_.role->countOf(price.id) >= price.count;
}

bool Transaction::canGiveAway(uint64_t uid) const {
  const Role& role = *session_.role;
  if (const Hero* hero = find(role.heroes, uid)) {
    // Players can't give away the heroes with whom they have begun. Only these heroes have no level of their own.
    const bool isStartingHero = hero->level == 0;
    return hero->position == Hero::kOutsideLineup && !isStartingHero;
  }
  return find(role.skills, uid) || find(role.equipment, uid);
}

void Transaction::pay(const Thing& price) {
  Role& role = *session_.role;
  if (uint32_t* balance = findBalance(role, price.kind)) {
    *balance -= price.count;
    role.state<Ledger>().spend(price);
    return;
  }

  // The pile exists, because commit() has checked that the player has enough of these items.
  const uint64_t pileUid = std::ranges::find(role.items, price.id, &Item::id)->uid;
  role.removeItem(price.id, price.count);
  losses_.push_back({LostItem, pileUid, role.cappedCountOf(price.id)});
}

void Transaction::giveAway(uint64_t uid) {
  Role& role = *session_.role;
  LostKind kind = LostEquipment;
  if (find(role.heroes, uid)) {
    kind = LostHero;
  } else if (find(role.skills, uid)) {
    kind = LostSkill;
  }
  role.remove(uid);
  losses_.push_back({.kind = kind, .uid = uid, .remaining = 0});
}

void Transaction::giveRewards() {
  for (const Thing& reward : rewards_) {
    give(session_.world, *session_.role, reward, gains_);
  }

  // If the reply has no room for the stats of new equipment, the session sends them later.
  if (hasStatsInReply_) return;
  for (const Gain& gain : gains_) {
    if (gain.thing.kind == Thing::Equipment) session_.sendEquipmentLater(gain.uid);
  }
}

// --- After commit() ---

void Transaction::sendLostThings() const {
  constexpr size_t kRecordSize = 12;
  constexpr size_t kRecordsPerMessage = kLongestBody / kRecordSize;
  std::span<const Loss> unsent = losses_;
  while (!unsent.empty()) {
    const size_t count = std::min(unsent.size(), kRecordsPerMessage);
    Body body;
    for (const Loss& loss : unsent.first(count)) {
      body.u8(loss.kind).u64(loss.uid).u16(loss.remaining).zeros(1);
    }
    session_.send(2, 13, body);
    unsent = unsent.subspan(count);
  }
}

void Transaction::sendGainedThings() const { sendGains(session_, gains_); }

void Transaction::sendBalances() const {
  bool hasMoneyChanged = false;
  bool havePointsChanged = false;
  for (const std::vector<Thing>* things : {&prices_, &rewards_}) {
    for (const Thing& thing : *things) {
      const bool isCurrency = findBalance(*session_.role, thing.kind) != nullptr;
      if (isIngotsOrSilver(thing)) {
        hasMoneyChanged = true;
      } else if (isCurrency) {
        havePointsChanged = true;
      }
    }
  }
  if (hasMoneyChanged) sendMoney(session_);
  if (havePointsChanged) sendPoints(session_);
}

void Transaction::sendChanges() const {
  sendLostThings();
  sendGainedThings();
  sendBalances();
}

}  // namespace peer
