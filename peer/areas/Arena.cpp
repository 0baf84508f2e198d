// The arena: a ladder of places, of which each is worth a daily reward. Who wins against a better one takes his.
#include <algorithm>
#include <array>
#include <numeric>
#include <span>

#include "peer/Area.h"
#include "peer/Playback.h"
#include "peer/Reports.h"
#include "peer/Transaction.h"
#include "peer/areas/Arena.h"

namespace peer {
namespace {

constexpr uint32_t kPlaces = 300;
constexpr uint32_t kAttemptsADay = 10, kAttemptsBought = 5, kMostAttempts = 30;

const Role* holder(const World& world, uint32_t rank) {
  for (const auto& [id, role] : world.roles.all()) {
    if (role.state<Arena>().rank == rank) return &role;
  }
  return nullptr;
}

// A place that no role has belongs to somebody who is made up.
const Role& rivalAt(const World& world, uint32_t rank) {
  const Role* role = holder(world, rank);
  return role ? *role : *world.player(rank);
}

// Newcomers get the last place that is free.
uint32_t rankOf(const World& world, Role& role) {
  uint32_t& rank = role.state<Arena>().rank;
  if (rank > kPlaces + 1) rank = 0;  // nobody holds the places around it
  while (rank > 0 && rank <= kPlaces && holder(world, rank) != &role) {
    ++rank;  // two had come to share it
  }
  for (uint32_t last = kPlaces; rank == 0; --last) {
    if (last == 0 || !holder(world, last)) rank = last == 0 ? kPlaces + 1 : last;
  }
  return rank;
}

// The player, and some who are better: the further down he is, the wider apart. Who has nobody above him keeps in
// practice with the next ones below, whom he can take nothing from.
std::vector<uint32_t> chooseRivals(World& world, uint32_t own) {
  constexpr uint32_t kMost = 9;
  std::vector<uint32_t> ranks{own};
  if (own == 1) {
    for (uint32_t i = 1; i <= kMost; ++i) {
      ranks.push_back(own + i);
    }
    return ranks;
  }
  // Of the places above him each rival has a part of his own, and each time another place in it.
  const uint32_t above = std::min(own - 1, kMost * std::max(2u, 1 + own / 30)), rivals = std::min(own - 1, kMost);
  for (uint32_t i = 0; i < rivals; ++i) {
    const uint32_t nearest = i * above / rivals, furthest = (i + 1) * above / rivals;
    ranks.push_back(own - furthest +
                    static_cast<uint32_t>(world.random.between(0, static_cast<int>(furthest - nearest) - 1)));
  }
  std::ranges::reverse(ranks);
  return ranks;
}

// Who leads the ladder glows in its lists, and has a mark in the chat.
void sendChampion(Session& session) {
  constexpr uint16_t kChampion = 1;
  session.send(12, 34, Body().u8(1).u16(0).u32(rivalAt(session.world, 1).id).u16(kChampion));
}

// With the first look of a day, for all days since the last one.
void payForRank(Session& session, uint32_t rank) {
  constexpr uint8_t kMoneyWaits = 1;
  enum { Best, Worst, Silver, Honour = 4, Ingots };
  Role& role = *session.role;
  const int64_t today = session.world.today(), paid = role.state<Arena>().paidDay;
  if (paid >= today) return;
  role.state<Arena>().paidDay = today;
  const auto days = static_cast<uint32_t>(paid ? today - paid : 1);
  for (const Row& row : session.world.tables["RankAward"]) {
    if (static_cast<int>(rank) < row.number(Best) || static_cast<int>(rank) > row.number(Worst)) continue;
    addCapped(role.honour, days * static_cast<uint32_t>(row.number(Honour)));
    addCapped(role.silver, days * static_cast<uint32_t>(row.number(Silver)));
    addCapped(role.ingots, days * static_cast<uint32_t>(row.number(Ingots)));
    session.send(10, 5, Body().u8(kMoneyWaits));
    session.send(10, 3, Body().u32(role.honour).u32(role.silver).u32(role.ingots));
    return;
  }
}

// A list of places comes in pages; only the first one has `onFirst`.
void sendPlaces(Session& session, uint8_t message, std::span<const uint32_t> ranks, const Body& onFirst = {}) {
  constexpr size_t kOnAPage = 5;
  for (size_t next = 0; next < ranks.size();) {
    const size_t end = std::min(next + kOnAPage, ranks.size());
    Body page;
    page.u8(next == 0).u8(end == ranks.size()).u8(static_cast<uint8_t>(end - next));
    if (next == 0) page.raw(onFirst.bytes());
    for (; next < end; ++next) {
      page.raw(rankRecord(session.world, rivalAt(session.world, ranks[next]), ranks[next]).bytes());
    }
    session.send(10, message, page);
  }
}

// Clients fight the first duel of a beginner by themselves, against a master who lets him win. They look at the rivals
// before it and after it.
void payForGuidedDuel(Session& session) {
  constexpr int kLastLevel = 29, kLooks = 2;
  Role& role = *session.role;
  uint8_t& looks = role.state<Arena>().looks;
  if (role.level > kLastLevel || looks == kLooks || ++looks < kLooks) return;
  role.countAction(DailyAction::ArenaFight);
  addCapped(role.silver, role.level * 60u);
  addCapped(role.honour, 10);
  sendMoney(session);
  sendPoints(session);
}

void giveRivals(Session& session, Reader&) {
  const uint32_t own = rankOf(session.world, *session.role);
  sendPlaces(session, 2, chooseRivals(session.world, own), Body().u32(own).u8(0));  // no award waits
  payForRank(session, own);
  payForGuidedDuel(session);
}

void giveBest(Session& session, Reader&) {
  std::array<uint32_t, 20> ranks;
  std::iota(ranks.begin(), ranks.end(), 1u);
  sendPlaces(session, 9, ranks);
}

void challenge(Session& session, Reader& request) {
  World& world = session.world;
  Role& role = *session.role;
  const uint32_t id = request.u32();
  const Role* rival = world.player(id);
  if (!rival || id == role.id) return session.refuse(Refusal::NotPossible);
  if (role.arenaEnergy == 0) return session.refuse(Refusal::DoneForToday);

  // Somebody else may have taken that place since the player has seen the list.
  Role* other = world.roles.find(id);
  const uint32_t own = rankOf(world, role), theirs = other ? rankOf(world, *other) : id;
  const bool hasBetterPlace = theirs < own && &rivalAt(world, theirs) == rival;
  if (!hasBetterPlace && own > 1) return session.refuse(Refusal::TooSlow);
  if (!isBattleDue(world, role)) return session.refuse(Refusal::TooEarly);

  --role.arenaEnergy;
  role.lastBattle = world.now();
  role.countAction(DailyAction::ArenaFight);
  const Duel duel = fightDuel(world, role, *rival);
  if (duel.isWon() && hasBetterPlace) {
    role.state<Arena>().rank = theirs;
    if (other) other->state<Arena>().rank = own;
    if (theirs == 1) {
      for (const auto& [number, player] : world.activeSessions) {
        sendChampion(*player);
      }
    }
  }

  sendUnits(session, {&duel.own});
  session.send(10, 6, rankRecord(world, *rival, theirs));
  sendRecord(session, duel);
}

// What can be bought in a day, and for how much.
namespace PurchaseTimesColumn {
enum : size_t { Times = 2 };
}
namespace PurchasePriceColumn {
enum : size_t { Price = 2 };
}

void buyAttempts(Session& session, Reader& request) {
  constexpr uint8_t kStamina = 1, kArena = 2;
  constexpr uint32_t kStaminaBought = 50;
  const World& world = session.world;
  Role& role = *session.role;
  Arena& arena = role.state<Arena>();
  const uint8_t kind = request.u8();
  uint8_t& purchases = kind == kStamina ? arena.staminaPurchases : arena.purchases;
  const Table& limits = world.tables["PlayerPowerVIPPurchaseTimes"];  // by VIP level
  const Table& prices = world.tables["PlayerPowerVIPPurchasePrice"];  // by the number of the purchase
  const int number = purchases + 1;
  Transaction transaction(session);
  transaction.require(kind == kStamina || kind == kArena, Refusal::NotPossible);
  transaction.require(kind != kArena || role.arenaEnergy < kMostAttempts, Refusal::NotPossible);
  transaction.require(
      limits.has(role.vip) && prices.has(number) && number <= limits[role.vip].number(PurchaseTimesColumn::Times),
      Refusal::DoneForToday);
  if (prices.has(number))
    transaction.addCost(ingots(static_cast<uint32_t>(prices[number].number(PurchasePriceColumn::Price))));
  if (!transaction.commit()) return;
  ++purchases;
  (kind == kArena ? role.arenaEnergy : role.stamina) += kind == kArena ? kAttemptsBought : kStaminaBought;
  if (kind == kArena) arena.bought += kAttemptsBought;
  session.send(2, 22, Body().u32(arena.purchases));
  transaction.sendBalances();
  sendPoints(session);
}

// --- The honour shop ---

constexpr Offer kWares[] = {
    {Thing::Item, 500, 5, Thing::Honour, 6},       {Thing::Item, 502, 20, Thing::Honour, 12},
    {Thing::Item, 504, 1, Thing::Honour, 80},      {Thing::Item, 508, 5, Thing::Honour, 100},
    {Thing::Item, 601, 2, Thing::Honour, 5},       {Thing::Item, 700, 1, Thing::Honour, 16},
    {Thing::Item, 1500, 2, Thing::Honour, 90},     {Thing::Item, 6001, 5, Thing::Honour, 140},
    {Thing::Equipment, 103, 1, Thing::Honour, 30}, {Thing::Equipment, 303, 1, Thing::Honour, 30},
};
void restock(World& world, Role& role) {
  constexpr size_t kGoods = 7;
  role.state<Arena>().offers = choose(world, role, kWares, kGoods);
}

void viewGoods(Session& session, Reader&) {
  Arena& arena = session.role->state<Arena>();
  if (arena.offers.empty()) restock(session.world, *session.role);
  session.send(12, 14, Body().u16(static_cast<uint16_t>(arena.refreshes)).u8(0).raw(goodsList(arena.offers).bytes()));
}

void refreshGoods(Session& session, Reader&) {
  constexpr int kOfArena = 2;
  Arena& arena = session.role->state<Arena>();
  const auto price = refreshPrice(session.world, kOfArena, arena.refreshes + 1);
  Transaction transaction(session);
  transaction.require(price.has_value(), Refusal::DoneForToday).addCost(ingots(price.value_or(0)));
  if (!transaction.commit()) return;
  ++arena.refreshes;
  restock(session.world, *session.role);
  session.send(12, 16, goodsList(arena.offers));
  transaction.sendBalances();
}

void sellGoods(Session& session, Reader& request) { sell(session, request, session.role->state<Arena>().offers, 17); }

void beginDay(World&, Role& role) {
  Arena& arena = role.state<Arena>();
  renewAttempts(role.arenaEnergy, arena.bought, kAttemptsADay);
  arena.purchases = arena.staminaPurchases = 0;
  arena.refreshes = 0;
  arena.offers.clear();  // others as soon as somebody looks
}

const AddArea arena({
    .requestHandlers = {{10, 1, giveRivals},
                        {10, 4, challenge},
                        {10, 9, giveBest},
                        {2, 22, buyAttempts},
                        {12, 14, viewGoods},
                        {12, 16, refreshGoods},
                        {12, 17, sellGoods}},
    .fillPlayerRecord =
        [](const World&, const Role& role, Record& record) {
          const Arena& arena = role.state<Arena>();
          record.set<uint8_t>(175, arena.staminaPurchases).set<uint8_t>(176, arena.purchases);
        },
    .onLogin = sendChampion,
    .onDayStart = beginDay,
    .sendNewDay = [](Session& session) { session.send(12, 15); },
});

}  // namespace
}  // namespace peer
