// Board events: offers and contests that run for a limited time, on the announcement board. Each event runs for a week.
// It ends at midnight between Wednesday and Thursday, and begins again at once. Rewards that a player has earned by
// then, but not claimed, come by mail.
//
// - Turntables: the player pays ingots for one of six prizes. His VIP level decides how often he can draw each day.
// - Packs: things at a reduced price. A player can buy each pack twice, and all players together 100 times.
// - Daily recharge: a gift for each day on which the player recharges enough ingots.
// - Series of rewards: the more the player recharges or spends in the week, the more rewards he can claim.
// - Month card: a gift for players who have this card.
// - Fund: the player buys it once, and can then claim ingots when he reaches certain levels. He keeps it in the next
//   weeks.
// - Merchants: they exchange things for other things. A player can make ten exchanges with each merchant.
// - Triple recharge: the first purchase of each recharge offer brings three times its ingots. Recharge.cpp does this.
// - Treasure hunt: draws with a ranking. TreasureHunt.cpp has its rules.
#include "peer/areas/BoardEvents.h"

#include <algorithm>
#include <array>
#include <iterator>
#include <ranges>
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

// Sub ids of main id 12, of the requests and of their replies.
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

// --- Kinds of events ---

// Ids of the events that exist only once.
enum EventId : int {
  DailyRecharge = 101,
  MonthCard = 107,
  Fund = 108,
  TripleRecharge = 1000,
};

// There are several turntables, packs and merchants. Each of them is an event.
constexpr std::array kTurntables = {1, 6, 7};
bool isTurntable(int eventId) { return std::ranges::find(kTurntables, eventId) != kTurntables.end(); }
bool isPack(int eventId) { return eventId >= 2 && eventId <= 5; }
bool isMerchant(int eventId) { return eventId >= 115 && eventId <= 120; }

// An event with a series of rewards. Each reward has a threshold. The player can claim the reward when `ledgerValue`,
// such as the ingots that he has spent this week, has reached the threshold.
struct SeriesEvent {
  int id;
  EventRequest claimRequest;
  const char* table;  // name of the table with the rewards
  uint32_t Ledger::* ledgerValue;
};
// The first two events count the same recharges, but have different rewards.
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
  Amount = 4,      // ingots that the player must pay or recharge
  Rewards = 9,     // up to six things
  RewardWidth = 4  // columns for each thing; the fourth one is unused
};
}

// The tables of the events in kSeriesEvents, and FoundationGift_1, the table of the fund. Each row is a reward.
namespace SeriesColumn {
enum : size_t {
  Id = 0,         // number of the reward, from 1
  Threshold = 1,  // required ledger value or player level
  Rewards = 2     // up to six things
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

// --- The state that all roles share, and the time ---

constexpr int64_t kDaysPerWeek = 7;
constexpr int64_t kSecondsPerWeek = kDaysPerWeek * 24 * 3600;

// The state of the events that all roles share.
//
// The keys of the maps are event ids as texts. This way, JSON stores the maps as objects, and patches of the saved
// state (option `--prepare`) can change single entries.
struct Board {
  static constexpr const char* kName = "board";

  // Seconds until an event ends, which the server counts down. Events without an entry end with the week. Only patches
  // add entries, so that a test can let an event end early.
  std::map<std::string, int> secondsLeft;

  // Number of packs that all players together have bought this week.
  std::map<std::string, int> sold;

  // Number of the current week, as currentWeek() counts it. 0 in a new world, until startWeekIfDue() sets it.
  int64_t week = 0;

  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Board, secondsLeft, sold, week)
};

int64_t secondsSince1970(const World& world) { return world.localNow() / 1000; }

// Returns the number of full weeks since 1970. That year began on a Thursday, and so do all these weeks.
int64_t currentWeek(const World& world) { return secondsSince1970(world) / kSecondsPerWeek; }

int secondsUntilNextWeek(const World& world) {
  const int64_t secondOfWeek = secondsSince1970(world) % kSecondsPerWeek;
  return static_cast<int>(kSecondsPerWeek - secondOfWeek);
}

int secondsUntilEnd(const World& world, int eventId) {
  const std::map<std::string, int>& patchedTimes = world.shared<Board>().secondsLeft;
  const auto patchedTime = patchedTimes.find(std::to_string(eventId));
  return patchedTime == patchedTimes.end() ? secondsUntilNextWeek(world) : patchedTime->second;
}

// --- The player's numbers in an event ---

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

// Returns the bit of a reward in the mask of claimed rewards. The first reward has number 1. Returns 0 if the mask has
// no bit for this number.
uint32_t rewardBit(int number) {
  const bool hasBit = number >= 1 && number <= 32;
  return hasBit ? 1u << (number - 1) : 0;
}

// Returns how many packs the player can still buy in this event.
uint32_t packsLeftForPlayer(const Role& role, int eventId) {
  constexpr uint32_t kPacksPerPlayer = 2;
  const uint32_t boughtPacks = timesUsed(role, eventId);
  return boughtPacks < kPacksPerPlayer ? kPacksPerPlayer - boughtPacks : 0;
}

// Returns how many packs all players together can still buy in this event.
int packsLeftForAll(const World& world, int eventId) {
  constexpr int kPacks = 100;
  const std::map<std::string, int>& sold = world.shared<Board>().sold;
  const auto soldPacks = sold.find(std::to_string(eventId));
  return soldPacks == sold.end() ? kPacks : kPacks - soldPacks->second;
}

constexpr int kExchangesPerPlayer = 10;  // limit for each merchant

// --- The list of events ---

// Two numbers that the list of events contains for each event. Their meaning depends on the event: for most events,
// they are the player's progress, and the mask of the rewards that he has claimed.
struct EventNumbers {
  uint32_t first = 0;
  int32_t second = 0;
};

// Returns the two numbers that clients expect for an event.
EventNumbers eventNumbers(const World& world, const Role& role, int eventId) {
  const Ledger& ledger = role.state<Ledger>();
  const auto claimedRewards = static_cast<int32_t>(claimedMask(role, eventId));

  const auto series = std::ranges::find(kSeriesEvents, eventId, &SeriesEvent::id);
  if (series != kSeriesEvents.end()) {
    const uint32_t reachedValue = ledger.*(series->ledgerValue);
    return {reachedValue, claimedRewards};
  }
  if (isPack(eventId)) return {packsLeftForPlayer(role, eventId), packsLeftForAll(world, eventId)};
  if (isMerchant(eventId)) return {timesUsed(role, eventId), kExchangesPerPlayer};

  switch (eventId) {
    case DailyRecharge:
      return {ledger.rechargedToday, claimedRewards};
    case MonthCard: {
      const bool isGiftLeft = claimedRewards == 0;
      return {0, isGiftLeft};
    }
    case Fund:
      return {role.state<BoardEventState>().hasFund, claimedRewards};
    default: {
      // Only turntables are left, and events that have messages of their own and need no numbers here.
      const uint32_t drawsAtTurntable = timesUsed(role, eventId);
      return {drawsAtTurntable, 0};
    }
  }
}

// Sends the running events, with their remaining time and the player's state in each.
void sendEvents(Session& session) {
  const World& world = session.world;
  uint16_t count = 0;
  Body records;
  for (const Row& row : eventTable(world)) {
    const int eventId = row.number(EventColumn::Id);
    if (!isEventRunning(world, eventId)) continue;

    const auto secondsLeft = static_cast<uint32_t>(secondsUntilEnd(world, eventId));
    const EventNumbers numbers = eventNumbers(world, *session.role, eventId);
    records.u16(static_cast<uint16_t>(eventId)).u32(secondsLeft).u32(numbers.first).i32(numbers.second).zeros(8);
    ++count;
  }
  session.send(12, ListEvents, Body().u16(count).raw(records.bytes()));
}

// Sends the reply after the player has claimed a reward. The currencies in the reward arrive as new balances, and the
// objects in the reply itself. Then sends the new state of all events.
void sendClaimedRewards(Session& session, const Transaction& transaction, EventRequest subId) {
  transaction.sendBalances();
  session.send(12, subId, rewardList(transaction.gains()));
  sendEvents(session);
}

// --- Series of rewards ---

// Returns whether the player has earned a reward of a series, and hasn't claimed it yet.
bool isClaimable(const Role& role, const SeriesEvent& event, const Row& reward) {
  const int64_t value = role.state<Ledger>().*event.ledgerValue;
  const bool isEarned = value >= reward.number(SeriesColumn::Threshold);
  const uint32_t bit = rewardBit(reward.number(SeriesColumn::Id));
  const bool isClaimed = (claimedMask(role, event.id) & bit) != 0;
  return isEarned && !isClaimed;
}

// Gives the player a reward from the series of an event. The request contains the number of the reward.
void claimFromSeries(Session& session, Reader& request, const SeriesEvent& event) {
  const int rewardNumber = request.u8();
  const Table& rewards = session.world.tables[event.table];
  const Row& reward = rewards[rewardNumber];

  Transaction transaction(session);
  transaction.require(isEventRunning(session.world, event.id), Refusal::NotOpen);
  transaction.require(rewards.has(rewardNumber) && isClaimable(*session.role, event, reward), Refusal::NotPossible);
  transaction.addReward(thingsOfReward(reward));
  if (!transaction.commit()) return;

  session.role->state<BoardEventState>().claimed[event.id] |= rewardBit(rewardNumber);
  sendClaimedRewards(session, transaction, event.claimRequest);
}

// Request handler for the claims in one series event. The sub id of its request is a template parameter, because
// handlers don't receive the sub id.
template <EventRequest ClaimRequest>
void handleSeriesClaim(Session& session, Reader& request) {
  claimFromSeries(session, request, *std::ranges::find(kSeriesEvents, ClaimRequest, &SeriesEvent::claimRequest));
}

// --- Events with a single gift ---

// Gives the player the only gift of an event, if he has earned it and hasn't claimed it yet. The reply has this sub id.
void claimGift(Session& session, int eventId, bool isEarned, EventRequest subId) {
  constexpr int kOnlyReward = 1;  // number of the gift
  uint32_t& claimedRewards = session.role->state<BoardEventState>().claimed[eventId];
  const bool isClaimed = claimedRewards != 0;

  Transaction transaction(session);
  transaction.require(isEventRunning(session.world, eventId), Refusal::NotOpen);
  transaction.require(isEarned && !isClaimed, Refusal::NotPossible);
  transaction.addReward(rewardsOfEvent(session.world, eventId));
  if (!transaction.commit()) return;

  claimedRewards = rewardBit(kOnlyReward);
  sendClaimedRewards(session, transaction, subId);
}

bool hasRechargedEnoughToday(const World& world, const Role& role) {
  const int64_t rechargedIngots = role.state<Ledger>().rechargedToday;
  return rechargedIngots >= eventTable(world)[DailyRecharge].number(EventColumn::Amount);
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

// Sells the player a pack. Each pack is an event of its own.
void buyPack(Session& session, Reader& request) {
  const int eventId = request.u16();
  const auto price = static_cast<uint32_t>(eventTable(session.world)[eventId].number(EventColumn::Amount));
  const bool isOffered = isPack(eventId) && isEventRunning(session.world, eventId);

  Transaction transaction(session);
  transaction.require(isOffered, Refusal::NotOpen);
  transaction.require(packsLeftForPlayer(*session.role, eventId) > 0, Refusal::NotPossible);
  transaction.require(packsLeftForAll(session.world, eventId) > 0, Refusal::OthersWereFaster);
  transaction.addCost(ingots(price));
  transaction.addReward(rewardsOfEvent(session.world, eventId));
  if (!transaction.commit()) {
    // The client needs the number of remaining packs, because other players may have bought the last ones.
    return sendEvents(session);
  }

  ++session.role->state<BoardEventState>().used[eventId];
  ++session.world.shared<Board>().sold[std::to_string(eventId)];
  transaction.sendBalances();
  const Body content = rewardList(transaction.gains());
  session.send(12, BuyPack, Body().u16(static_cast<uint16_t>(eventId)).raw(content.bytes()));
  sendEvents(session);
}

// --- The fund ---

// Sells the player the fund, from which he can then claim ingots for his levels: see claimFromFund().
void buyFund(Session& session, Reader&) {
  constexpr int kMinVipLevel = 4;
  constexpr uint32_t kPrice = 1000;
  BoardEventState& state = session.role->state<BoardEventState>();
  Transaction transaction(session);
  transaction.require(isEventRunning(session.world, Fund), Refusal::NotOpen);
  transaction.require(!state.hasFund, Refusal::NotPossible);
  transaction.require(session.role->vip >= kMinVipLevel, Refusal::VipTooLow);
  transaction.addCost(ingots(kPrice));
  if (!transaction.commit()) return;

  state.hasFund = true;
  transaction.sendBalances();
  session.send(12, BuyFund);
  sendEvents(session);
}

// Gives the player the ingots that the fund pays for one of the levels that he has reached.
void claimFromFund(Session& session, Reader& request) {
  const int rewardNumber = request.u8();
  const Table& rewards = session.world.tables["ActivityConfig/FoundationGift_1"];
  const Row& reward = rewards[rewardNumber];
  const int requiredLevel = reward.number(SeriesColumn::Threshold);
  const Thing ingotsForLevel = thingAt(reward, SeriesColumn::Rewards);  // the fund uses only the first thing
  BoardEventState& state = session.role->state<BoardEventState>();
  uint32_t& claimedRewards = state.claimed[Fund];
  const bool isClaimed = (claimedRewards & rewardBit(rewardNumber)) != 0;

  Transaction transaction(session);
  transaction.require(isEventRunning(session.world, Fund), Refusal::NotOpen);
  transaction.require(state.hasFund && rewards.has(rewardNumber) && !isClaimed, Refusal::NotPossible);
  transaction.require(session.role->level >= requiredLevel, Refusal::LevelTooLow);
  transaction.addReward(ingotsForLevel);
  if (!transaction.commit()) return;

  claimedRewards |= rewardBit(rewardNumber);
  transaction.sendBalances();
  session.send(12, ClaimFromFund);
  sendEvents(session);
}

// --- Turntables ---

// Handles a draw at a turntable. The player pays ingots, and wins the thing in a random sector.
void drawAtTurntable(Session& session, Reader& request) {
  constexpr int kSectors = 6;
  World& world = session.world;
  const int eventId = request.u8();
  const Row& event = eventTable(world)[eventId];
  const auto price = static_cast<uint32_t>(event.number(EventColumn::Amount));
  int& drawsMade = session.role->state<BoardEventState>().used[eventId];
  const int drawsPerDay = world.tables["Moneytreevip"][session.role->vip].number(MoneyTreeVipColumn::LotteryDraws);

  // The prize is drawn before the player pays, because the transaction checks whether his bag has room for it.
  const auto sector = static_cast<size_t>(world.random.between(0, kSectors - 1));
  const Thing prize = thingAt(event, EventColumn::Rewards + sector * EventColumn::RewardWidth);

  Transaction transaction(session);
  transaction.require(isTurntable(eventId) && isEventRunning(world, eventId), Refusal::NotOpen);
  transaction.require(drawsMade < drawsPerDay, Refusal::DoneForToday);
  transaction.addCost(ingots(price)).addReward(prize);
  if (!transaction.commit()) return;

  ++drawsMade;
  transaction.sendBalances();
  constexpr uint8_t kPrizeWon = 0;  // clients also know 1, for nothing won
  const Body prizeRecord = rewardWithStats(transaction.gains().front());
  session.send(12, DrawAtTurntable, Body().u8(kPrizeWon).u8(static_cast<uint8_t>(sector)).raw(prizeRecord.bytes()));
  sendEvents(session);
}

// --- Merchants ---

// BusinessProp_1: the exchanges that merchants offer.
namespace ExchangeColumn {
enum : size_t {
  Event = 1,
  Price = 2,  // up to two things
  Goods = 8
};
}

// Returns copies of the piles in the player's bag that contain the items of a price.
std::vector<Item> findPilesForPrice(const Role& role, const std::vector<Thing>& price) {
  std::vector<Item> piles;
  for (const Thing& thing : price) {
    if (thing.kind != Thing::Item) continue;
    const auto pile = std::ranges::find(role.items, thing.id, &Item::id);
    if (pile != role.items.end()) piles.push_back(*pile);
  }
  return piles;
}

// Sends the reply after an exchange with a merchant: the number of exchanges so far, how many items are left in each
// pile from which the player has paid, and the goods.
void sendExchange(Session& session, int eventId, int exchangesMade, const std::vector<Item>& paidPiles,
                  const Gain& goods) {
  Body body;
  body.u8(static_cast<uint8_t>(eventId)).u16(static_cast<uint16_t>(exchangesMade));
  body.u8(static_cast<uint8_t>(paidPiles.size()));
  for (const Item& pile : paidPiles) {
    const uint32_t remainingItems = session.role->countOf(pile.id);
    body.u64(pile.uid).u8(Thing::Item).u32(remainingItems);
  }
  body.raw(rewardWithStats(goods).bytes());
  session.send(12, ExchangeWithMerchant, body);
}

// Handles an exchange with a merchant: the player pays one or two things, and receives another one.
void exchangeWithMerchant(Session& session, Reader& request) {
  constexpr size_t kThingsInPrice = 2;
  Role& role = *session.role;
  const int exchangeId = request.u16();
  const Row& exchange = session.world.tables["ActivityConfig/BusinessProp_1"][exchangeId];
  const int eventId = exchange.number(ExchangeColumn::Event);
  const bool isOffered = eventId != 0 && isEventRunning(session.world, eventId);
  int& exchangesMade = role.state<BoardEventState>().used[eventId];

  // The reply needs the uids of the piles from which the player pays. They are copied now, because an empty pile
  // disappears from the bag.
  const std::vector<Thing> price = thingsAt(exchange, ExchangeColumn::Price, kThingsInPrice);
  const std::vector<Item> paidPiles = findPilesForPrice(role, price);

  Transaction transaction(session);
  transaction.require(isOffered, Refusal::NotOpen);
  transaction.require(exchangesMade < kExchangesPerPlayer, Refusal::NotPossible);
  for (const Thing& thing : price) {
    transaction.addCost(thing);
  }
  transaction.addReward(thingAt(exchange, ExchangeColumn::Goods));
  if (!transaction.commit()) return;

  ++exchangesMade;
  transaction.sendBalances();
  sendExchange(session, eventId, exchangesMade, paidPiles, transaction.gains().front());
  sendEvents(session);
}

// --- New days ---

void mailDailyRechargeGift(World& world, Role& role) {
  if (!isEventRunning(world, DailyRecharge) || !hasRechargedEnoughToday(world, role)) return;
  const bool isClaimed = claimedMask(role, DailyRecharge) != 0;
  if (!isClaimed) mailEventRewards(world, role, DailyRecharge, rewardsOfEvent(world, DailyRecharge));
}

// Resets what the player can do anew each day: draws at the turntables, the daily recharge, and free draws in the
// treasure hunt.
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
  sendTreasureHunt(session);  // contains the free draws
}

// --- New weeks ---

void mailSeriesRewards(World& world, Role& role, const SeriesEvent& event) {
  std::vector<Thing> things;
  for (const Row& reward : world.tables[event.table]) {
    if (isClaimable(role, event, reward)) std::ranges::copy(thingsOfReward(reward), std::back_inserter(things));
  }
  mailEventRewards(world, role, event.id, std::move(things));
}

// Mails the gift for the month card, unless the player has claimed it. He gets it if he had the card on any day of the
// ended week, even if it has expired since.
void mailMonthCardGift(World& world, Role& role) {
  const Cards::Card& card = role.state<Cards>().month;
  const int64_t endedWeek = world.shared<Board>().week;          // still the old week
  const int64_t lastWeekWithCard = card.lastDay / kDaysPerWeek;  // number as in currentWeek()
  const bool hadCard = card.days > 0 || lastWeekWithCard >= endedWeek;
  if (!hadCard || !isEventRunning(world, MonthCard)) return;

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

// Resets the role's state for a new week. Keeps the fund with its claimed rewards, because the player reaches each
// level only once. Also keeps what startDay() resets: the free draws, and the claimed gift for the daily recharge. For
// a player who is away, startDay() is only called when he comes back.
void resetForNewWeek(Role& role) {
  BoardEventState& state = role.state<BoardEventState>();
  const uint32_t claimedFromFund = claimedMask(role, Fund);
  const uint32_t claimedDailyGift = claimedMask(role, DailyRecharge);
  state = {.claimed = {{Fund, claimedFromFund}, {DailyRecharge, claimedDailyGift}},
           .hasFund = state.hasFund,
           .freeDraws = state.freeDraws};
  role.state<Ledger>().beginWeek();
}

void sendNewWeek(Session& session) {
  sendEvents(session);
  sendTreasureHunt(session);
  sendTripleRecharge(session);
}

void startWeek(World& world) {
  // All mails are sent before the first role is reset, because a player's rank depends on the scores of all others.
  const auto roleIds = std::views::keys(world.roles.all());
  mailRankRewards(world);
  for (const uint32_t roleId : roleIds) {
    mailRewardsOfWeek(world, *world.roles.find(roleId));
  }

  world.shared<Board>() = {.week = currentWeek(world)};
  for (const uint32_t roleId : roleIds) {
    resetForNewWeek(*world.roles.find(roleId));
    if (Session* session = world.sessionOf(roleId)) sendNewWeek(*session);
  }
}

// --- Every second ---

// Counts down the seconds in Board::secondsLeft. If the triple recharge ends now, sends this to all players.
void countDown(World& world) {
  const bool wasTripleRunning = isTripleRechargeRunning(world);
  for (auto& [eventId, seconds] : world.shared<Board>().secondsLeft) {
    seconds = std::max(0, seconds - 1);
  }

  const bool hasTripleEnded = wasTripleRunning && !isTripleRechargeRunning(world);
  if (!hasTripleEnded) return;
  for (const auto& [roleId, session] : world.activeSessions) {
    sendTripleRecharge(*session);
  }
}

void startWeekIfDue(World& world) {
  Board& board = world.shared<Board>();
  const int64_t week = currentWeek(world);
  const bool isNewWorld = board.week == 0;
  if (isNewWorld) board.week = week;
  if (board.week != week) startWeek(world);
}

void onSecondPassed(World& world) {
  countDown(world);
  startWeekIfDue(world);
}

const AddArea boardEvents({
    .requestHandlers = {{12, ListEvents, [](Session& session, Reader&) { sendEvents(session); }},
                        {12, BuyPack, buyPack},
                        {12, ClaimDailyRecharge, claimDailyRechargeGift},
                        {12, ClaimForRecharges, handleSeriesClaim<ClaimForRecharges>},
                        {12, ClaimForHolidayRecharges, handleSeriesClaim<ClaimForHolidayRecharges>},
                        {12, ClaimForSpentIngots, handleSeriesClaim<ClaimForSpentIngots>},
                        {12, ClaimForSpentSilver, handleSeriesClaim<ClaimForSpentSilver>},
                        {12, DrawAtTurntable, drawAtTurntable},
                        {12, ClaimForSingleRecharge, handleSeriesClaim<ClaimForSingleRecharge>},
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
  return eventTable(world).has(eventId) && secondsUntilEnd(world, eventId) > 0;
}

void mailEventRewards(World& world, Role& role, int eventId, std::vector<Thing> rewards) {
  if (rewards.empty()) return;
  const std::string& name = eventTable(world)[eventId].text(EventColumn::Name);
  sendMail(
      world, role,
      {.title = name + "奖励", .text = "上期" + name + "的奖励你还没有领取，随信附上。", .things = std::move(rewards)});
}

bool isTripleRechargeRunning(const World& world) { return isEventRunning(world, TripleRecharge); }

}  // namespace peer
