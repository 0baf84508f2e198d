#include "peer/Transaction.h"

#include <algorithm>
#include <span>

#include "peer/Area.h"
#include "peer/Recharges.h"
#include "peer/Reports.h"

namespace peer {
namespace {

// Of objects that are gone.
enum Kind : uint8_t { AnItem, APiece, ASkill, AHero };

Refusal missing(Thing::Kind kind) {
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

bool isMoney(const Thing& thing) { return thing.kind == Thing::Ingots || thing.kind == Thing::Silver; }

}  // namespace

Transaction& Transaction::require(bool condition, Refusal otherwise) {
  if (!condition && !refusal_) refusal_ = otherwise;
  return *this;
}

Transaction& Transaction::addCost(const Thing& price) {
  if (price.count == 0) return *this;
  const auto same = [&](const Thing& other) { return other.kind == price.kind && other.id == price.id; };
  const auto known = std::ranges::find_if(prices_, same);
  if (known == prices_.end()) {
    prices_.push_back(price);
  } else {
    known->count = static_cast<uint32_t>(std::min<uint64_t>(uint64_t{known->count} + price.count, UINT32_MAX));
  }
  return *this;
}

Transaction& Transaction::addCost(uint64_t uid) {
  objects_.push_back(uid);
  return *this;
}

Transaction& Transaction::addReward(const Thing& thing) {
  if (thing.count > 0) goods_.push_back(thing);
  return *this;
}

Transaction& Transaction::addReward(const std::vector<Thing>& things) {
  for (const Thing& thing : things) {
    addReward(thing);
  }
  return *this;
}

Transaction& Transaction::withoutStats() {
  hasStats_ = false;
  return *this;
}

bool Transaction::commit() {
  for (const Thing& price : prices_) {
    require(has(price), missing(price.kind));
  }
  std::ranges::sort(objects_);
  require(std::ranges::adjacent_find(objects_) == objects_.end(), Refusal::NotPossible);
  require(std::ranges::all_of(objects_, [&](uint64_t uid) { return canGo(uid); }), Refusal::NotPossible);
  size_t pieces = 0;
  for (const Thing& thing : goods_) {
    pieces += thing.kind == Thing::Equipment ? thing.count : 0;
  }
  require(pieces <= session_.role->room() + objects_.size(), Refusal::BagFull);
  if (refusal_) {
    session_.refuse(*refusal_);
    return false;
  }
  for (const Thing& price : prices_) {
    take(price);
  }
  for (const uint64_t uid : objects_) {
    take(uid);
  }
  if (std::ranges::find(losses_, AHero, &Loss::kind) != losses_.end()) callAreas(&Area::onHeroesRemoved, session_);
  for (const Thing& thing : goods_) {
    give(session_.world, *session_.role, thing, gains_);
  }
  for (const Gain& gain : gains_) {
    if (!hasStats_ && gain.thing.kind == Thing::Equipment) session_.tellLater(gain.uid);
  }
  return true;
}

bool Transaction::has(const Thing& price) {
  const uint32_t* money = purse(*session_.role, price.kind);
  if (price.kind != Thing::Item && !money) throw std::logic_error("only items and money can be a price");
  return (money ? *money : session_.role->countOf(price.id)) >= price.count;
}

void Transaction::take(const Thing& price) {
  Role& role = *session_.role;
  if (uint32_t* money = purse(role, price.kind)) {
    *money -= price.count;
    role.state<Ledger>().spend(price);
    return;
  }
  const uint64_t pile = std::ranges::find(role.items, price.id, &Item::id)->uid;
  role.takeItem(price.id, price.count);
  losses_.push_back({AnItem, pile, role.shortCountOf(price.id)});
}

bool Transaction::canGo(uint64_t uid) const {
  const Role& role = *session_.role;
  if (const Hero* hero = find(role.heroes, uid)) return hero->position == Hero::kOutsideLineup && hero->level != 0;
  return find(role.skills, uid) || find(role.equipment, uid);
}

void Transaction::take(uint64_t uid) {
  Role& role = *session_.role;
  const Kind kind = find(role.heroes, uid) ? AHero : find(role.skills, uid) ? ASkill : APiece;
  role.remove(uid);
  losses_.push_back({kind, uid, 0});
}

void Transaction::sendChanges() const {
  sendLostThings();
  sendGainedThings();
  sendBalances();
}

void Transaction::sendLostThings() const {
  constexpr size_t kRecord = 12, kMost = kLongestBody / kRecord;  // in one message
  for (std::span<const Loss> rest = losses_; !rest.empty(); rest = rest.subspan(std::min(rest.size(), kMost))) {
    Body body;
    for (const Loss& loss : rest.first(std::min(rest.size(), kMost))) {
      body.u8(loss.kind).u64(loss.uid).u16(loss.left).u8(0);
    }
    session_.send(2, 13, body);
  }
}

void Transaction::sendGainedThings() const { sendGains(session_, gains_); }

void Transaction::sendBalances() const {
  const auto concerns = [&](auto what) {
    return std::ranges::any_of(prices_, what) || std::ranges::any_of(goods_, what);
  };
  if (concerns(isMoney)) sendMoney(session_);
  if (concerns([&](const Thing& thing) { return !isMoney(thing) && purse(*session_.role, thing.kind); })) {
    sendPoints(session_);
  }
}

}  // namespace peer
