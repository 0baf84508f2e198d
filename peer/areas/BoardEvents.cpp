// The timed events of the announcement board: what they sell, give, and draw.
#include <algorithm>
#include <array>

#include "peer/Area.h"
#include "peer/Columns.h"
#include "peer/Recharges.h"
#include "peer/Reports.h"
#include "peer/Transaction.h"
#include "peer/areas/Mails.h"

namespace peer {
namespace {

constexpr int kFreeDraws = 3;  // of the treasure hunt, a day
constexpr int kTurntable = 1, kDailyRecharge = 101, kMonthCard = 107, kFund = 108, kMerchant = 115, kTriple = 1000;

// What a role has made of the events.
struct Events {
  static constexpr const char* kName = "events";
  std::map<int, int> used;          // draws, purchases and exchanges, by event
  std::map<int, uint32_t> claimed;  // by event: bit n for step n
  bool hasFund = false;
  uint32_t score = 0;  // of the treasure hunt
  uint16_t scoreClaimed = 0;
  int freeDraws = kFreeDraws;
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Events, used, claimed, hasFund, score, scoreClaimed, freeDraws)
};

// What all share. An event without an entry runs until the week ends.
struct Board {
  static constexpr const char* kName = "board";
  std::map<std::string, int> secondsLeft;
  std::map<std::string, int> sold;  // of limited packs
  int64_t week = 0;                 // since 1970; 0 for not yet
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Board, secondsLeft, sold, week)
};

constexpr int kPacks = 100, kPacksForOne = 2, kExchanges = 10;

// Gifts in steps: what each event counts, and the request for one of its steps.
struct Steps {
  int event;
  const char* table;
  uint32_t Ledger::* counted;
};
constexpr std::array kSteps = {
    Steps{102, "ActivityConfig/SerialChargegift_1", &Ledger::recharged},
    Steps{103, "ActivityConfig/HolidayChargegift_1", &Ledger::recharged},
    Steps{104, "ActivityConfig/YuanbaoCostGift_1", &Ledger::ingotsSpent},
    Steps{105, "ActivityConfig/SilverCostGift_1", &Ledger::silverSpent},
    Steps{106, "ActivityConfig/SingleChargegift_1", &Ledger::largestRecharge},
};

namespace EventColumn {
enum : size_t { Id = 0, Name = 1, Amount = 4, Rewards = 9 };  // Amount is a price, or what to reach
}
const Table& config(const World& world) { return world.tables["ActivityConfig/ActivityConfig_1"]; }

constexpr int64_t kDay = 24 * 3600, kWeek = 7 * kDay;  // seconds

int secondsLeft(const World& world, int event) {
  const auto& known = world.shared<Board>().secondsLeft;
  const auto found = known.find(std::to_string(event));
  return found != known.end() ? found->second : static_cast<int>(kWeek - world.localNow() / 1000 % kWeek);
}
bool runs(const World& world, int event) { return config(world).has(event) && secondsLeft(world, event) > 0; }

uint32_t markOf(int step) { return step >= 1 && step <= 32 ? 1u << (step - 1) : 0; }

// --- The list ---

struct Standing {
  uint32_t progress = 0;
  int32_t claimed = 0;
};

Standing standing(const World& world, const Role& role, int event) {
  const Events& events = role.state<Events>();
  const Ledger& ledger = role.state<Ledger>();
  const auto of = [event](const auto& counts) -> uint32_t {
    const auto found = counts.find(event);
    return found == counts.end() ? 0 : static_cast<uint32_t>(found->second);
  };
  const uint32_t used = of(events.used), claimed = of(events.claimed);
  const auto steps = std::ranges::find(kSteps, event, &Steps::event);
  if (steps != kSteps.end()) return {ledger.*steps->counted, static_cast<int32_t>(claimed)};
  if (event >= 2 && event <= 5) {
    const auto& sold = world.shared<Board>().sold;
    const auto found = sold.find(std::to_string(event));
    return {kPacksForOne - std::min<uint32_t>(used, kPacksForOne), kPacks - (found == sold.end() ? 0 : found->second)};
  }
  if (event == kDailyRecharge) return {ledger.rechargedToday, static_cast<int32_t>(claimed)};
  if (event == kMonthCard) return {0, !claimed};
  if (event == kFund) return {events.hasFund, static_cast<int32_t>(claimed)};
  if (event >= kMerchant && event <= 120) return {used, kExchanges};
  return {used, 0};
}

void sendEvents(Session& session) {
  const World& world = session.world;
  Body records;
  uint16_t count = 0;
  for (const Row& row : config(world)) {
    const int event = row.number(EventColumn::Id);
    if (!runs(world, event)) continue;
    const auto [progress, claimed] = standing(world, *session.role, event);
    records.u16(static_cast<uint16_t>(event)).u32(static_cast<uint32_t>(secondsLeft(world, event)));
    records.u32(progress).i32(claimed).zeros(8);
    ++count;
  }
  session.send(12, 18, Body().u16(count).raw(records.bytes()));
}

// --- Gifts ---

// Of all gifts in steps.
namespace StepColumn {
enum : size_t { Id = 0, Threshold = 1, Rewards = 2 };
}

constexpr size_t kPlaces = 6;
std::vector<Thing> thingsOfStep(const Row& step) { return thingsAt(step, StepColumn::Rewards, kPlaces); }
std::vector<Thing> thingsOfEvent(const World& world, int event) {
  return thingsAt(config(world)[event], EventColumn::Rewards, kPlaces, 4);
}

bool isDue(const Role& role, const Steps& steps, const Row& step) {
  const auto& claimed = role.state<Events>().claimed;
  const auto marks = claimed.find(steps.event);
  return static_cast<int64_t>(role.state<Ledger>().*steps.counted) >= step.number(StepColumn::Threshold) &&
         (marks == claimed.end() || !(marks->second & markOf(step.number(StepColumn::Id))));
}

// Things come with the reply, money before it; then how the events stand now.
void answerGift(Session& session, const Transaction& transaction, uint8_t sub, Body head = {}) {
  transaction.sendBalances();
  session.send(12, sub, head.raw(rewardList(transaction.gains()).bytes()));
  sendEvents(session);
}

template <uint8_t Sub>
void claimStep(Session& session, Reader& request) {
  constexpr std::array<uint8_t, 5> kRequests = {21, 22, 23, 24, 29};
  const Steps& steps = kSteps[static_cast<size_t>(std::ranges::find(kRequests, Sub) - kRequests.begin())];
  const int id = request.u8();
  const Table& table = session.world.tables[steps.table];
  Transaction transaction(session);
  transaction.require(runs(session.world, steps.event), Refusal::NotOpen);
  transaction.require(table.has(id) && isDue(*session.role, steps, table[id]), Refusal::NotPossible);
  transaction.addReward(thingsOfStep(table[id]));
  if (!transaction.commit()) return;
  session.role->state<Events>().claimed[steps.event] |= markOf(id);
  answerGift(session, transaction, Sub);
}

void claimOnce(Session& session, int event, uint8_t sub, bool deserved) {
  uint32_t& claimed = session.role->state<Events>().claimed[event];
  Transaction transaction(session);
  transaction.require(runs(session.world, event), Refusal::NotOpen).require(!claimed && deserved, Refusal::NotPossible);
  transaction.addReward(thingsOfEvent(session.world, event));
  if (!transaction.commit()) return;
  claimed = 1;
  answerGift(session, transaction, sub);
}
bool hasRechargedToday(const World& world, const Role& role) {
  return int64_t{role.state<Ledger>().rechargedToday} >= config(world)[kDailyRecharge].number(EventColumn::Amount);
}
void claimDaily(Session& session, Reader&) {
  claimOnce(session, kDailyRecharge, 20, hasRechargedToday(session.world, *session.role));
}
void claimForCard(Session& session, Reader&) {
  claimOnce(session, kMonthCard, 30, session.role->state<Cards>().month.days > 0);
}

void buyPack(Session& session, Reader& request) {
  const int event = request.u16();
  const Row& row = config(session.world)[event];
  const Standing now = standing(session.world, *session.role, event);
  Transaction transaction(session);
  transaction.require(event >= 2 && event <= 5 && runs(session.world, event), Refusal::NotOpen);
  transaction.require(now.progress > 0, Refusal::NotPossible).require(now.claimed > 0, Refusal::OthersWereFaster);
  transaction.addCost(ingots(static_cast<uint32_t>(row.number(EventColumn::Amount))));
  transaction.addReward(thingsOfEvent(session.world, event));
  if (!transaction.commit()) return sendEvents(session);  // others may have bought the last one
  ++session.role->state<Events>().used[event];
  ++session.world.shared<Board>().sold[std::to_string(event)];
  answerGift(session, transaction, 19, Body().u16(static_cast<uint16_t>(event)));
}

void buyFund(Session& session, Reader&) {
  constexpr int kVip = 4, kPrice = 1000;
  Events& events = session.role->state<Events>();
  Transaction transaction(session);
  transaction.require(runs(session.world, kFund), Refusal::NotOpen).require(!events.hasFund, Refusal::NotPossible);
  transaction.require(session.role->vip >= kVip, Refusal::VipTooLow).addCost(ingots(kPrice));
  if (!transaction.commit()) return;
  events.hasFund = true;
  transaction.sendBalances();
  session.send(12, 31);
  sendEvents(session);
}

void claimFund(Session& session, Reader& request) {
  const int id = request.u8();
  const Table& table = session.world.tables["ActivityConfig/FoundationGift_1"];
  Events& events = session.role->state<Events>();
  uint32_t& claimed = events.claimed[kFund];
  const uint32_t step = markOf(id);
  Transaction transaction(session);
  transaction.require(runs(session.world, kFund), Refusal::NotOpen);
  transaction.require(events.hasFund && table.has(id) && !(claimed & step), Refusal::NotPossible);
  transaction.require(session.role->level >= table[id].number(StepColumn::Threshold), Refusal::LevelTooLow);
  transaction.addReward(thingAt(table[id], StepColumn::Rewards));
  if (!transaction.commit()) return;
  claimed |= step;
  transaction.sendBalances();
  session.send(12, 32);
  sendEvents(session);
}

// --- Turntable and merchant ---

void turn(Session& session, Reader& request) {
  constexpr int kSectors = 6;
  constexpr uint8_t kPrize = 0;
  World& world = session.world;
  const int event = request.u8();
  const Row& row = config(world)[event];
  int& draws = session.role->state<Events>().used[event];
  const int sector = world.random.between(0, kSectors - 1);
  Transaction transaction(session);
  transaction.require((event == kTurntable || event == 6 || event == 7) && runs(world, event), Refusal::NotOpen);
  transaction.require(draws < world.tables["Moneytreevip"][session.role->vip].number(MoneyTreeVipColumn::LotteryDraws),
                      Refusal::DoneForToday);
  transaction.addCost(ingots(static_cast<uint32_t>(row.number(EventColumn::Amount))));
  transaction.addReward(thingAt(row, EventColumn::Rewards + 4 * static_cast<size_t>(sector)));
  if (!transaction.commit()) return;
  ++draws;
  transaction.sendBalances();
  Body reply;
  reply.u8(kPrize).u8(static_cast<uint8_t>(sector)).raw(rewardWithStats(transaction.gains().front()).bytes());
  session.send(12, 25, reply);
  sendEvents(session);
}

namespace BarterColumn {
enum : int { Event = 1, FirstPrice = 2, SecondPrice = 5, Goods = 8 };
}

void barter(Session& session, Reader& request) {
  Role& role = *session.role;
  const int id = request.u16();
  const Row& row = session.world.tables["ActivityConfig/BusinessProp_1"][id];
  const int event = row.number(BarterColumn::Event);
  int& exchanges = role.state<Events>().used[event];
  Transaction transaction(session);
  transaction.require(event && runs(session.world, event), Refusal::NotOpen)
      .require(exchanges < kExchanges, Refusal::NotPossible);
  std::vector<Item> paid;
  for (const size_t column : {BarterColumn::FirstPrice, BarterColumn::SecondPrice}) {
    const Thing price = thingAt(row, column);
    if (price.kind == Thing::Nothing) continue;
    transaction.addCost(price);
    const auto pile = std::ranges::find(role.items, price.id, &Item::id);
    if (price.kind == Thing::Item && pile != role.items.end()) paid.push_back(*pile);
  }
  transaction.addReward(thingAt(row, BarterColumn::Goods));
  if (!transaction.commit()) return;
  ++exchanges;
  transaction.sendBalances();
  Body reply;
  reply.u8(static_cast<uint8_t>(event)).u16(static_cast<uint16_t>(exchanges)).u8(static_cast<uint8_t>(paid.size()));
  for (const Item& pile : paid) {
    reply.u64(pile.uid).u8(Thing::Item).u32(role.countOf(pile.id));
  }
  session.send(12, 33, reply.raw(rewardWithStats(transaction.gains().front()).bytes()));
  sendEvents(session);
}

// --- The treasure hunt: one at a time ---

namespace HuntColumn {
enum : size_t { Event = 1, Rule = 2, ScoreAward = 4, RankAward = 5 };
}

const Row& hunt(const World& world) {
  static const Row kNone;
  for (const Row& row : world.tables["ActivityConfig/LotteryActivityData_1"]) {
    if (runs(world, row.number(HuntColumn::Event))) return row;
  }
  return kNone;
}

constexpr uint32_t kScore = 10;  // of each draw

// Those who are made up hunt too, and the best of them leave the others behind.
uint32_t scoreOf(const Role& player) {
  constexpr uint32_t kStride = 37, kMany = 900, kLead = 400;
  if (player.id >= Roles::kFirstId) return player.state<Events>().score;
  const uint32_t score = player.id * kStride % kMany;
  return (score + kLead / (kMany - score)) / kScore * kScore;
}

void sendHunt(Session& session) {
  const World& world = session.world;
  const Events& events = session.role->state<Events>();
  const auto isBetter = [&](const Role* other) { return scoreOf(*other) > events.score; };
  const auto rank = static_cast<uint16_t>(1 + std::ranges::count_if(world.players(), isBetter));
  Body body;
  body.u8(static_cast<uint8_t>(hunt(world).number(HuntColumn::Event)))
      .u16(static_cast<uint16_t>(events.freeDraws))
      .u16(0);
  session.send(23, 1, body.u32(events.score).u16(events.scoreClaimed).u16(rank));
}

void sendBestHunters(Session& session) {
  constexpr size_t kShown = 10;
  const World& world = session.world;
  auto players = world.players();
  std::ranges::sort(players, std::greater(), [&](const Role* player) { return scoreOf(*player); });
  players.resize(std::min(players.size(), kShown));
  Body body;
  body.u16(static_cast<uint16_t>(players.size()));
  for (const Role* player : players) {
    body.zeros(2).u32(player->id).text(player->name, 24).u32(scoreOf(*player)).u8(player->vip);
  }
  session.send(23, 5, body);
}

namespace RuleColumn {
enum : size_t { Id = 0, Price = 1, TenPrice = 2, Prizes = 5 };
}

// Eight things that a rule names can be drawn. Ten draws cost their price, whatever is free.
template <int Times>
void draw(Session& session, Reader&) {
  constexpr int kSilverRule = 5;
  World& world = session.world;
  Events& events = session.role->state<Events>();
  const Row& rule = world.tables["LotteryRule"][hunt(world).number(HuntColumn::Rule)];
  const std::string& prices = rule.text(Times == 1 ? RuleColumn::Price : RuleColumn::TenPrice);  // "1,2,30"
  const size_t last = prices.rfind(',');
  const auto price = last == std::string::npos ? 0u : static_cast<uint32_t>(std::stoul(prices.substr(last + 1)));
  const bool free = Times == 1 && events.freeDraws > 0;
  Transaction transaction(session);
  transaction.require(price > 0, Refusal::NotOpen);
  if (!free) transaction.addCost(rule.number(RuleColumn::Id) == kSilverRule ? silver(price) : ingots(price));
  if (!transaction.commit()) return;
  if (free) --events.freeDraws;
  events.score += Times * kScore;
  transaction.sendBalances();
  Body reply;
  if (Times > 1) reply.u8(Times);
  for (int i = 0; i < Times; ++i) {
    const auto prize =
        static_cast<uint16_t>(rule.number(RuleColumn::Prizes + static_cast<size_t>(world.random.between(0, 7))));
    reply.raw(rewardRecord(give(world, *session.role, item(prize)).front()).bytes());
  }
  session.send(23, Times == 1 ? 2 : 3, reply);
  sendHunt(session);
  sendBestHunters(session);
}

namespace ScoreAwardColumn {
enum : size_t { Score = 1, Reward = 2 };  // of the first step
}

void claimScore(Session& session, Reader& request) {
  constexpr size_t kSteps = 8;
  const World& world = session.world;
  Events& events = session.role->state<Events>();
  request.u16();
  const uint32_t score = request.u32();
  const Row& row = world.tables["LotteryScoreAward"][hunt(world).number(HuntColumn::ScoreAward)];
  size_t step = 0;
  while (step < kSteps && static_cast<uint32_t>(row.number(ScoreAwardColumn::Score + 4 * step)) != score) {
    ++step;
  }
  const auto mark = static_cast<uint16_t>(1 << step);
  Transaction transaction(session);
  transaction.require(step < kSteps && score <= events.score && !(events.scoreClaimed & mark), Refusal::NotPossible);
  if (step < kSteps) transaction.addReward(thingAt(row, ScoreAwardColumn::Reward + 4 * step));
  if (!transaction.commit()) return;
  events.scoreClaimed |= mark;
  transaction.sendBalances();
  session.send(23, 4, rewardWithStats(transaction.gains().front()));
  sendHunt(session);
}

// --- Time ---

// What the player has reached and not fetched comes by mail when it is over, and begins anew.
void mailGifts(World& world, Role& role, int event, std::vector<Thing> things) {
  if (things.empty()) return;
  const std::string& name = config(world)[event].text(EventColumn::Name);
  sendMail(
      world, role,
      {.title = name + "奖励", .text = "上期" + name + "的奖励你还没有领取，随信附上。", .things = std::move(things)});
}

void mailWeek(World& world, Role& role) {
  constexpr size_t kScores = 8;
  for (const Steps& steps : kSteps) {
    if (!runs(world, steps.event)) continue;
    std::vector<Thing> things;
    for (const Row& step : world.tables[steps.table]) {
      if (isDue(role, steps, step)) std::ranges::copy(thingsOfStep(step), std::back_inserter(things));
    }
    mailGifts(world, role, steps.event, std::move(things));
  }
  Events& events = role.state<Events>();
  const Cards::Card& card = role.state<Cards>().month;
  const bool hadCard = card.days > 0 || card.lastDay * kDay / kWeek >= world.shared<Board>().week;
  if (hadCard && runs(world, kMonthCard) && !events.claimed[kMonthCard]) {
    mailGifts(world, role, kMonthCard, thingsOfEvent(world, kMonthCard));
  }
  const Row& scores = world.tables["LotteryScoreAward"][hunt(world).number(HuntColumn::ScoreAward)];
  std::vector<Thing> things;
  for (size_t step = 0; step < kScores; ++step) {
    const auto score = static_cast<uint32_t>(scores.number(ScoreAwardColumn::Score + 4 * step));
    if (score > 0 && score <= events.score && !(events.scoreClaimed >> step & 1)) {
      things.push_back(thingAt(scores, ScoreAwardColumn::Reward + 4 * step));
    }
  }
  mailGifts(world, role, hunt(world).number(HuntColumn::Event), std::move(things));
}

void endDay(World& world, Role& role) {
  if (runs(world, kDailyRecharge) && hasRechargedToday(world, role) && !role.state<Events>().claimed[kDailyRecharge]) {
    mailGifts(world, role, kDailyRecharge, thingsOfEvent(world, kDailyRecharge));
  }
}

void beginDay(World&, Role& role) {
  Events& events = role.state<Events>();
  for (const int turntable : {1, 6, 7}) {
    events.used.erase(turntable);
  }
  events.claimed.erase(kDailyRecharge);
  events.freeDraws = kFreeDraws;
  role.state<Ledger>().rechargedToday = 0;
}

namespace RankAwardColumn {
enum : size_t { Ranges = 1 };
}

// Each gets what his place in the treasure hunt is worth.
void rewardHunters(World& world) {
  constexpr size_t kRanges = 8, kWidth = 5;  // first and last place, and a thing
  const Row& rewards = world.tables["LotteryRankAward"][hunt(world).number(HuntColumn::RankAward)];
  const auto players = world.players();
  std::map<uint32_t, int> places;
  for (const Role* player : players) {
    const uint32_t score = scoreOf(*player);
    const auto isBetter = [&](const Role* other) { return scoreOf(*other) > score; };
    if (player->id >= Roles::kFirstId && score > 0) {
      places[player->id] = 1 + static_cast<int>(std::ranges::count_if(players, isBetter));
    }
  }
  for (const auto& [id, place] : places) {
    for (size_t column = RankAwardColumn::Ranges; column < RankAwardColumn::Ranges + kRanges * kWidth;
         column += kWidth) {
      if (place < rewards.number(column) || place > rewards.number(column + 1)) continue;
      sendMail(world, *world.roles.find(id),
               {.title = "寻宝排名奖励",
                .text = "本期寻宝已经结束，你位居第" + std::to_string(place) + "名。薄礼奉上，下期再会。",
                .things = {thingAt(rewards, column + 2)}});
    }
  }
}

// All events begin anew, but for the fund: its gifts are for levels, which nobody reaches twice.
void beginWeek(World& world) {
  rewardHunters(world);
  for (const auto& [id, known] : world.roles.all()) {
    mailWeek(world, *world.roles.find(id));
  }
  world.shared<Board>() = {.week = world.localNow() / 1000 / kWeek};
  for (const auto& [id, known] : world.roles.all()) {
    Role& role = *world.roles.find(id);
    Events& events = role.state<Events>();
    const uint32_t fund = events.claimed[kFund], daily = events.claimed[kDailyRecharge];  // whose day may not be over
    events = {
        .claimed = {{kFund, fund}, {kDailyRecharge, daily}}, .hasFund = events.hasFund, .freeDraws = events.freeDraws};
    role.state<Ledger>().beginWeek();
    Session* session = world.sessionOf(id);
    if (!session) continue;
    sendEvents(*session);
    sendHunt(*session);
    sendTripleRecharge(*session);
  }
}

void passSecond(World& world) {
  Board& board = world.shared<Board>();
  const bool wasTriple = isTripleRechargeRunning(world);
  for (auto& [event, seconds] : board.secondsLeft) {
    seconds = std::max(0, seconds - 1);
  }
  if (wasTriple && !isTripleRechargeRunning(world)) {
    for (const auto& [role, session] : world.activeSessions) {
      sendTripleRecharge(*session);
    }
  }
  const int64_t week = world.localNow() / 1000 / kWeek;
  if (board.week == 0) board.week = week;
  if (board.week != week) beginWeek(world);
}

const AddArea boardEvents({
    .requestHandlers = {{12, 18, [](Session& session, Reader&) { sendEvents(session); }},
                        {12, 19, buyPack},
                        {12, 20, claimDaily},
                        {12, 21, claimStep<21>},
                        {12, 22, claimStep<22>},
                        {12, 23, claimStep<23>},
                        {12, 24, claimStep<24>},
                        {12, 25, turn},
                        {12, 29, claimStep<29>},
                        {12, 30, claimForCard},
                        {12, 31, buyFund},
                        {12, 32, claimFund},
                        {12, 33, barter},
                        {23, 1, [](Session& session, Reader&) { sendHunt(session); }},
                        {23, 2, draw<1>},
                        {23, 3, draw<10>},
                        {23, 4, claimScore},
                        {23, 5, [](Session& session, Reader&) { sendBestHunters(session); }}},
    .onDayEnd = endDay,
    .onDayStart = beginDay,
    .sendNewDay =
        [](Session& session) {
          sendEvents(session);
          sendHunt(session);  // draws are free again
        },
    .everySecond = passSecond,
});

}  // namespace

bool isTripleRechargeRunning(const World& world) { return runs(world, kTriple); }

}  // namespace peer
