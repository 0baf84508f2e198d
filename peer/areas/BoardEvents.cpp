// Board events: offers and contests that run for a limited time, on the announcement board. All events run for a week:
// they end in the night to Thursday, and begin again at once. Rewards that a player has earned by then, but not
// claimed, come by mail.
//
// - Turntables: the player pays ingots for one of six prizes. His VIP level decides how often he can draw each day.
// - Packs: things at a reduced price. A player can buy two packs of each kind, and all players together 100.
// - Daily recharge: a gift for players who recharge enough ingots on one day.
// - Series of rewards: the more a player recharges or spends in the week, the more rewards he can claim.
// - Month card: a gift for players who have such a card.
// - Fund: the player buys it once, and then gets ingots for certain levels. He keeps it in the next weeks.
// - Merchants: they exchange things for other things, ten times for each player.
// - Triple recharge: the first purchase of each offer brings three times the ingots. Recharge.cpp does this.
// - Treasure hunt: see TreasureHunt.cpp.
#include "peer/areas/BoardEvents.h"

#include <algorithm>
#include <array>
#include <iterator>
#include <string>
#include <utility>

#include "peer/Area.h"
#include "peer/Columns.h"
#include "peer/Recharges.h"
#include "peer/Transaction.h"
#include "peer/areas/Mails.h"
#include "peer/areas/TreasureHunt.h"

namespace peer {
namespace {

// The replies have the same sub ids.
enum EventRequest : uint8_t {
  ListEvents = 18,
  BuyPack = 19,
  ClaimDailyRecharge = 20,
  ClaimForRecharges = 21,
  ClaimForHolidayRecharges = 22,
  ClaimForSpentIngots = 23,
  ClaimForSpentSilver = 24,
  DrawAtTurntable = 25,
  ClaimForSingleRecharge = 29,
  ClaimForMonthCard = 30,
  BuyFund = 31,
  ClaimFromFund = 32,
  ExchangeWithMerchant = 33,
};

// --- Events ---

// Ids of the events. The kinds of which there are several events follow below.
enum EventId : int {
  DailyRecharge = 101,
  MonthCard = 107,
  Fund = 108,
  TripleRecharge = 1000,
};

constexpr std::array kTurntables = {1, 6, 7};
bool isTurntable(int eventId) { return std::ranges::find(kTurntables, eventId) != kTurntables.end(); }
bool isPack(int eventId) { return eventId >= 2 && eventId <= 5; }
bool isMerchant(int eventId) { return eventId >= 115 && eventId <= 120; }

// An event with a series of rewards. The player can claim a reward as soon as a certain value in his ledger has reached
// its threshold.
struct SeriesEvent {
  int id;
  EventRequest claimRequest;
  const char* table;
  uint32_t Ledger::* ledgerValue;
};
constexpr std::array kSeriesEvents = {
    SeriesEvent{102, ClaimForRecharges, "ActivityConfig/SerialChargegift_1", &Ledger::recharged},
    SeriesEvent{103, ClaimForHolidayRecharges, "ActivityConfig/HolidayChargegift_1", &Ledger::recharged},
    SeriesEvent{104, ClaimForSpentIngots, "ActivityConfig/YuanbaoCostGift_1", &Ledger::ingotsSpent},
    SeriesEvent{105, ClaimForSpentSilver, "ActivityConfig/SilverCostGift_1", &Ledger::silverSpent},
    SeriesEvent{106, ClaimForSingleRecharge, "ActivityConfig/SingleChargegift_1", &Ledger::largestRecharge},
};

// ActivityConfig_1: the events.
namespace EventColumn {
enum : size_t {
  Id = 0,
  Name = 1,
  Amount = 4,   // ingots that the player must pay or recharge
  Rewards = 9,  // six things; each has a fourth column, which nothing reads
  RewardWidth = 4
};
}

// The tables of the series of rewards, and FoundationGift_1, which has the rewards of the fund.
namespace SeriesColumn {
enum : size_t {
  Id = 0,         // number of the reward, from 1
  Threshold = 1,  // value in the ledger, or player level for the fund
  Rewards = 2     // six things
};
}

constexpr size_t kThingsPerReward = 6;

const Table& eventTable(const World& world) { return world.tables["ActivityConfig/ActivityConfig_1"]; }

std::vector<Thing> rewardsOfEvent(const World& world, int eventId) {
  return thingsAt(eventTable(world)[eventId], EventColumn::Rewards, kThingsPerReward, EventColumn::RewardWidth);
}

std::vector<Thing> thingsOfReward(const Row& reward) {
  return thingsAt(reward, SeriesColumn::Rewards, kThingsPerReward);
}

// --- Time ---

constexpr int64_t kSecondsPerWeek = 7 * 24 * 3600;

// The state that all roles share.
struct Board {
  static constexpr const char* kName = "board";

  // Seconds until an event ends, by its id. An event without an entry ends with the week. Only patches of the saved
  // state (option `--prepare`) add entries, and the server counts them down.
  std::map<std::string, int> secondsLeft;

  // Number of packs that all players together have bought, by event id.
  std::map<std::string, int> sold;

  // Number of the current week since 1970, or 0 until the first second of a new world has passed.
  int64_t week = 0;

  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Board, secondsLeft, sold, week)
};

int64_t currentWeek(const World& world) { return world.localNow() / 1000 / kSecondsPerWeek; }

int secondsLeft(const World& world, int eventId) {
  const std::map<std::string, int>& patchedTimes = world.shared<Board>().secondsLeft;
  const auto patchedTime = patchedTimes.find(std::to_string(eventId));
  if (patchedTime != patchedTimes.end()) return patchedTime->second;

  const int64_t now = world.localNow() / 1000;
  return static_cast<int>(kSecondsPerWeek - now % kSecondsPerWeek);
}

// --- The list of events ---

// Limits of a week, for each event.
constexpr int kPacksForAllPlayers = 100;
constexpr int kPacksPerPlayer = 2;
constexpr int kExchangesPerPlayer = 10;

// Returns the number of draws, purchases or exchanges that the player has made in an event.
uint32_t timesUsed(const Role& role, int eventId) {
  const std::map<int, int>& used = role.state<BoardEventState>().used;
  const auto times = used.find(eventId);
  return times == used.end() ? 0 : static_cast<uint32_t>(times->second);
}

// Returns the mask of the rewards that the player has claimed in an event.
uint32_t claimedMask(const Role& role, int eventId) {
  const std::map<int, uint32_t>& claimed = role.state<BoardEventState>().claimed;
  const auto mask = claimed.find(eventId);
  return mask == claimed.end() ? 0 : mask->second;
}

// Returns the bit of a reward in such a mask. The rewards are numbered from 1. Returns 0 if the number has no bit.
uint32_t rewardBit(int number) {
  const bool hasBit = number >= 1 && number <= 32;
  return hasBit ? 1u << (number - 1) : 0;
}

// Returns the number of packs that the player can still buy.
uint32_t packsLeftForPlayer(const Role& role, int eventId) {
  return kPacksPerPlayer - std::min<uint32_t>(timesUsed(role, eventId), kPacksPerPlayer);
}

// Returns the number of packs that all players together can still buy.
int packsLeft(const World& world, int eventId) {
  const std::map<std::string, int>& sold = world.shared<Board>().sold;
  const auto soldPacks = sold.find(std::to_string(eventId));
  return soldPacks == sold.end() ? kPacksForAllPlayers : kPacksForAllPlayers - soldPacks->second;
}

// The two numbers of an event that clients show. Each kind of event has another meaning for them.
struct EventNumbers {
  uint32_t progress = 0;
  int32_t claimed = 0;
};

EventNumbers eventNumbers(const World& world, const Role& role, int eventId) {
  const Ledger& ledger = role.state<Ledger>();
  const auto claimed = static_cast<int32_t>(claimedMask(role, eventId));

  const auto series = std::ranges::find(kSeriesEvents, eventId, &SeriesEvent::id);
  if (series != kSeriesEvents.end()) return {.progress = ledger.*series->ledgerValue, .claimed = claimed};
  if (isPack(eventId)) return {.progress = packsLeftForPlayer(role, eventId), .claimed = packsLeft(world, eventId)};
  if (isMerchant(eventId)) return {.progress = timesUsed(role, eventId), .claimed = kExchangesPerPlayer};

  switch (eventId) {
    case DailyRecharge:
      return {.progress = ledger.rechargedToday, .claimed = claimed};
    case MonthCard: {
      const bool isGiftLeft = claimed == 0;  // the opposite of the other events
      return {.progress = 0, .claimed = isGiftLeft};
    }
    case Fund:
      return {.progress = role.state<BoardEventState>().hasFund, .claimed = claimed};
    default:
      return {.progress = timesUsed(role, eventId), .claimed = 0};
  }
}

void sendEvents(Session& session) {
  const World& world = session.world;
  uint16_t count = 0;
  Body records;
  for (const Row& row : eventTable(world)) {
    const int eventId = row.number(EventColumn::Id);
    if (!isEventRunning(world, eventId)) continue;

    const EventNumbers numbers = eventNumbers(world, *session.role, eventId);
    records.u16(static_cast<uint16_t>(eventId)).u32(static_cast<uint32_t>(secondsLeft(world, eventId)));
    records.u32(numbers.progress).i32(numbers.claimed).zeros(8);
    ++count;
  }
  session.send(12, ListEvents, Body().u16(count).raw(records.bytes()));
}

// --- Series of rewards ---

// Returns whether the player has earned a reward of a series, and hasn't claimed it yet.
bool canClaim(const Role& role, const SeriesEvent& event, const Row& reward) {
  const int64_t value = role.state<Ledger>().*event.ledgerValue;
  const bool isReached = value >= reward.number(SeriesColumn::Threshold);
  const uint32_t bit = rewardBit(reward.number(SeriesColumn::Id));
  const bool isClaimed = (claimedMask(role, event.id) & bit) != 0;
  return isReached && !isClaimed;
}

template <EventRequest SubId>
void claimFromSeries(Session& session, Reader& request) {
  const SeriesEvent& event = *std::ranges::find(kSeriesEvents, SubId, &SeriesEvent::claimRequest);
  const int number = request.u8();
  const Table& rewards = session.world.tables[event.table];
  const bool isClaimable = rewards.has(number) && canClaim(*session.role, event, rewards[number]);

  Transaction transaction(session);
  transaction.require(isEventRunning(session.world, event.id), Refusal::NotOpen);
  transaction.require(isClaimable, Refusal::NotPossible);
  transaction.addReward(thingsOfReward(rewards[number]));
  if (!transaction.commit()) return;

  session.role->state<BoardEventState>().claimed[event.id] |= rewardBit(number);
  transaction.sendBalances();
  session.send(12, SubId, rewardList(transaction.gains()));
  sendEvents(session);
}

// --- Events with a single gift ---

void claimGift(Session& session, int eventId, bool isEarned, EventRequest subId) {
  uint32_t& claimed = session.role->state<BoardEventState>().claimed[eventId];
  Transaction transaction(session);
  transaction.require(isEventRunning(session.world, eventId), Refusal::NotOpen);
  transaction.require(!claimed && isEarned, Refusal::NotPossible);
  transaction.addReward(rewardsOfEvent(session.world, eventId));
  if (!transaction.commit()) return;

  claimed = 1;
  transaction.sendBalances();
  session.send(12, subId, rewardList(transaction.gains()));
  sendEvents(session);
}

bool hasRechargedEnoughToday(const World& world, const Role& role) {
  const int64_t recharged = role.state<Ledger>().rechargedToday;
  return recharged >= eventTable(world)[DailyRecharge].number(EventColumn::Amount);
}

void claimDailyRechargeGift(Session& session, Reader&) {
  const bool isEarned = hasRechargedEnoughToday(session.world, *session.role);
  claimGift(session, DailyRecharge, isEarned, ClaimDailyRecharge);
}

void claimMonthCardGift(Session& session, Reader&) {
  const bool hasCard = session.role->state<Cards>().month.days > 0;
  claimGift(session, MonthCard, hasCard, ClaimForMonthCard);
}

// --- Packs ---

void buyPack(Session& session, Reader& request) {
  const int eventId = request.u16();
  const auto price = static_cast<uint32_t>(eventTable(session.world)[eventId].number(EventColumn::Amount));
  const bool isOpen = isPack(eventId) && isEventRunning(session.world, eventId);

  Transaction transaction(session);
  transaction.require(isOpen, Refusal::NotOpen);
  transaction.require(packsLeftForPlayer(*session.role, eventId) > 0, Refusal::NotPossible);
  transaction.require(packsLeft(session.world, eventId) > 0, Refusal::TooSlow);
  transaction.addCost(ingots(price));
  transaction.addReward(rewardsOfEvent(session.world, eventId));
  if (!transaction.commit()) {
    // Other players may have bought the last packs, so the client needs the new number.
    return sendEvents(session);
  }

  ++session.role->state<BoardEventState>().used[eventId];
  ++session.world.shared<Board>().sold[std::to_string(eventId)];
  transaction.sendBalances();
  const Body things = rewardList(transaction.gains());
  session.send(12, BuyPack, Body().u16(static_cast<uint16_t>(eventId)).raw(things.bytes()));
  sendEvents(session);
}

// --- The fund ---

void buyFund(Session& session, Reader&) {
  constexpr int kVipLevel = 4;
  constexpr uint32_t kPrice = 1000;
  BoardEventState& state = session.role->state<BoardEventState>();
  Transaction transaction(session);
  transaction.require(isEventRunning(session.world, Fund), Refusal::NotOpen);
  transaction.require(!state.hasFund, Refusal::NotPossible);
  transaction.require(session.role->vip >= kVipLevel, Refusal::VipTooLow);
  transaction.addCost(ingots(kPrice));
  if (!transaction.commit()) return;

  state.hasFund = true;
  transaction.sendBalances();
  session.send(12, BuyFund);
  sendEvents(session);
}

void claimFromFund(Session& session, Reader& request) {
  const int number = request.u8();
  const Table& rewards = session.world.tables["ActivityConfig/FoundationGift_1"];
  const Row& reward = rewards[number];
  BoardEventState& state = session.role->state<BoardEventState>();
  uint32_t& claimed = state.claimed[Fund];
  const bool isClaimed = (claimed & rewardBit(number)) != 0;

  Transaction transaction(session);
  transaction.require(isEventRunning(session.world, Fund), Refusal::NotOpen);
  transaction.require(state.hasFund && rewards.has(number) && !isClaimed, Refusal::NotPossible);
  transaction.require(session.role->level >= reward.number(SeriesColumn::Threshold), Refusal::LevelTooLow);
  transaction.addReward(thingAt(reward, SeriesColumn::Rewards));
  if (!transaction.commit()) return;

  claimed |= rewardBit(number);
  transaction.sendBalances();
  session.send(12, ClaimFromFund);
  sendEvents(session);
}

// --- Turntables ---

void drawAtTurntable(Session& session, Reader& request) {
  constexpr int kSectors = 6;
  constexpr uint8_t kPrizeWon = 0;  // clients also know 1, for nothing won
  World& world = session.world;
  const int eventId = request.u8();
  const Row& event = eventTable(world)[eventId];
  const auto price = static_cast<uint32_t>(event.number(EventColumn::Amount));
  int& draws = session.role->state<BoardEventState>().used[eventId];
  const int drawsPerDay = world.tables["Moneytreevip"][session.role->vip].number(MoneyTreeVipColumn::LotteryDraws);
  const auto sector = static_cast<size_t>(world.random.between(0, kSectors - 1));

  Transaction transaction(session);
  transaction.require(isTurntable(eventId) && isEventRunning(world, eventId), Refusal::NotOpen);
  transaction.require(draws < drawsPerDay, Refusal::DoneForToday);
  transaction.addCost(ingots(price));
  transaction.addReward(thingAt(event, EventColumn::Rewards + sector * EventColumn::RewardWidth));
  if (!transaction.commit()) return;

  ++draws;
  transaction.sendBalances();
  const Body prize = rewardWithStats(transaction.gains().front());
  session.send(12, DrawAtTurntable, Body().u8(kPrizeWon).u8(static_cast<uint8_t>(sector)).raw(prize.bytes()));
  sendEvents(session);
}

// --- Merchants ---

// BusinessProp_1: the exchanges that merchants offer.
namespace ExchangeColumn {
enum : size_t {
  Event = 1,
  Price = 2,  // two things
  Goods = 8
};
}

// Returns the piles of items with which the player pays.
std::vector<Item> pilesFor(const std::vector<Thing>& price, const Role& role) {
  std::vector<Item> piles;
  for (const Thing& thing : price) {
    const auto pile = std::ranges::find(role.items, thing.id, &Item::id);
    if (thing.kind == Thing::Item && pile != role.items.end()) piles.push_back(*pile);
  }
  return piles;
}

void exchangeWithMerchant(Session& session, Reader& request) {
  constexpr size_t kThingsInPrice = 2;
  Role& role = *session.role;
  const int exchangeId = request.u16();
  const Row& exchange = session.world.tables["ActivityConfig/BusinessProp_1"][exchangeId];
  const int eventId = exchange.number(ExchangeColumn::Event);
  const bool isOpen = eventId != 0 && isEventRunning(session.world, eventId);
  int& exchangesMade = role.state<BoardEventState>().used[eventId];

  // An empty pile disappears from the bag, so the uids are copied before the player pays.
  const std::vector<Thing> price = thingsAt(exchange, ExchangeColumn::Price, kThingsInPrice);
  const std::vector<Item> piles = pilesFor(price, role);

  Transaction transaction(session);
  transaction.require(isOpen, Refusal::NotOpen);
  transaction.require(exchangesMade < kExchangesPerPlayer, Refusal::NotPossible);
  for (const Thing& thing : price) {
    transaction.addCost(thing);
  }
  transaction.addReward(thingAt(exchange, ExchangeColumn::Goods));
  if (!transaction.commit()) return;

  ++exchangesMade;
  transaction.sendBalances();
  Body reply;
  reply.u8(static_cast<uint8_t>(eventId)).u16(static_cast<uint16_t>(exchangesMade));
  reply.u8(static_cast<uint8_t>(piles.size()));
  for (const Item& pile : piles) {
    const uint32_t remainingItems = role.countOf(pile.id);
    reply.u64(pile.uid).u8(Thing::Item).u32(remainingItems);
  }
  reply.raw(rewardWithStats(transaction.gains().front()).bytes());
  session.send(12, ExchangeWithMerchant, reply);
  sendEvents(session);
}

// --- Ends of days ---

void mailDailyRechargeGift(World& world, Role& role) {
  if (!isEventRunning(world, DailyRecharge) || !hasRechargedEnoughToday(world, role)) return;
  const bool isClaimed = claimedMask(role, DailyRecharge) != 0;
  if (!isClaimed) mailEventRewards(world, role, DailyRecharge, rewardsOfEvent(world, DailyRecharge));
}

void startDay(World&, Role& role) {
  BoardEventState& state = role.state<BoardEventState>();
  for (const int turntable : kTurntables) {
    state.used.erase(turntable);
  }
  state.claimed.erase(DailyRecharge);
  state.freeDraws = BoardEventState::kFreeDrawsPerDay;
  role.state<Ledger>().rechargedToday = 0;
}

void sendNewDay(Session& session) {
  sendEvents(session);
  sendTreasureHunt(session);
}

// --- Ends of weeks ---

void mailSeriesRewards(World& world, Role& role, const SeriesEvent& event) {
  std::vector<Thing> things;
  for (const Row& reward : world.tables[event.table]) {
    if (canClaim(role, event, reward)) std::ranges::copy(thingsOfReward(reward), std::back_inserter(things));
  }
  mailEventRewards(world, role, event.id, std::move(things));
}

// Mails the gift for the month card, unless the player has claimed it. He gets it if he had the card on any day of the
// week, even if it has expired since.
void mailMonthCardGift(World& world, Role& role) {
  constexpr int64_t kDaysPerWeek = 7;
  const Cards::Card& card = role.state<Cards>().month;
  const int64_t endedWeek = world.shared<Board>().week;
  const bool hadCardInWeek = card.days > 0 || card.lastDay / kDaysPerWeek >= endedWeek;
  if (!hadCardInWeek || !isEventRunning(world, MonthCard)) return;

  const bool isClaimed = claimedMask(role, MonthCard) != 0;
  if (!isClaimed) mailEventRewards(world, role, MonthCard, rewardsOfEvent(world, MonthCard));
}

void mailRewardsOfWeek(World& world, Role& role) {
  for (const SeriesEvent& event : kSeriesEvents) {
    if (isEventRunning(world, event.id)) mailSeriesRewards(world, role, event);
  }
  mailMonthCardGift(world, role);
  mailScoreRewards(world, role);
}

// Resets the role's state for a new week. The player keeps the fund and its claimed rewards, because he reaches each of
// their levels only once. He also keeps his free draws and the claimed gift for the daily recharge. If he is away, his
// last day isn't over yet, and startDay() resets these two values later.
void resetState(Role& role) {
  BoardEventState& state = role.state<BoardEventState>();
  const uint32_t claimedFromFund = state.claimed[Fund];
  const uint32_t claimedDailyGift = state.claimed[DailyRecharge];
  state = {.claimed = {{Fund, claimedFromFund}, {DailyRecharge, claimedDailyGift}},
           .hasFund = state.hasFund,
           .freeDraws = state.freeDraws};
  role.state<Ledger>().beginWeek();
}

void startWeek(World& world) {
  mailRankRewards(world);
  for (const auto& [roleId, role] : world.roles.all()) {
    mailRewardsOfWeek(world, *world.roles.find(roleId));
  }

  world.shared<Board>() = {.week = currentWeek(world)};
  for (const auto& [roleId, role] : world.roles.all()) {
    resetState(*world.roles.find(roleId));
    Session* session = world.sessionOf(roleId);
    if (!session) continue;
    sendEvents(*session);
    sendTreasureHunt(*session);
    sendTriple(*session);
  }
}

// --- Every second ---

void countDown(World& world) {
  const bool wasTripleRunning = isTripleRunning(world);
  for (auto& [eventId, seconds] : world.shared<Board>().secondsLeft) {
    seconds = std::max(0, seconds - 1);
  }

  const bool hasTripleEnded = wasTripleRunning && !isTripleRunning(world);
  if (!hasTripleEnded) return;
  for (const auto& [roleId, session] : world.activeSessions) {
    sendTriple(*session);
  }
}

void onSecondPassed(World& world) {
  countDown(world);

  Board& board = world.shared<Board>();
  const int64_t week = currentWeek(world);
  if (board.week == 0) board.week = week;
  if (board.week != week) startWeek(world);
}

const AddArea boardEvents({
    .requestHandlers = {{12, ListEvents, [](Session& session, Reader&) { sendEvents(session); }},
                        {12, BuyPack, buyPack},
                        {12, ClaimDailyRecharge, claimDailyRechargeGift},
                        {12, ClaimForRecharges, claimFromSeries<ClaimForRecharges>},
                        {12, ClaimForHolidayRecharges, claimFromSeries<ClaimForHolidayRecharges>},
                        {12, ClaimForSpentIngots, claimFromSeries<ClaimForSpentIngots>},
                        {12, ClaimForSpentSilver, claimFromSeries<ClaimForSpentSilver>},
                        {12, DrawAtTurntable, drawAtTurntable},
                        {12, ClaimForSingleRecharge, claimFromSeries<ClaimForSingleRecharge>},
                        {12, ClaimForMonthCard, claimMonthCardGift},
                        {12, BuyFund, buyFund},
                        {12, ClaimFromFund, claimFromFund},
                        {12, ExchangeWithMerchant, exchangeWithMerchant}},
    .onDayEnd = mailDailyRechargeGift,
    .onDayStart = startDay,
    .sendNewDay = sendNewDay,
    .everySecond = onSecondPassed,
});

}  // namespace

bool isEventRunning(const World& world, int eventId) {
  return eventTable(world).has(eventId) && secondsLeft(world, eventId) > 0;
}

void mailEventRewards(World& world, Role& role, int eventId, std::vector<Thing> rewards) {
  if (rewards.empty()) return;
  const std::string& name = eventTable(world)[eventId].text(EventColumn::Name);
  sendMail(
      world, role,
      {.title = name + "奖励", .text = "上期" + name + "的奖励你还没有领取，随信附上。", .things = std::move(rewards)});
}

bool isTripleRunning(const World& world) { return isEventRunning(world, TripleRecharge); }

}  // namespace peer
