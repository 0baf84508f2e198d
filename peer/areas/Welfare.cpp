// What players get for being there: shares of their cards, the VIP's daily award, and the gifts of the first days.
#include <algorithm>

#include "peer/Area.h"
#include "peer/Columns.h"
#include "peer/Recharges.h"
#include "peer/Reports.h"
#include "peer/Transaction.h"
#include "peer/areas/FirstDays.h"
#include "peer/areas/Mails.h"

namespace peer {
namespace {

constexpr int kFirstDays = 7;

struct Welfare {
  static constexpr const char* kName = "welfare";
  int64_t since = 0, vipSince = 0;  // days since 1970; 0 for not yet
  int days = 0;                     // on which the player came, of the first seven
  uint8_t daysClaimed = 0;          // bit n for day n + 1
  int serverGift = 0;               // the last one that was claimed
  bool vipTaken = false;            // today's award
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Welfare, since, vipSince, days, daysClaimed, serverGift, vipTaken)
};

struct Opening {
  static constexpr const char* kName = "opening";
  int64_t day = 0;  // since 1970
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Opening, day)
};
int daysOpen(const World& world, int64_t day) { return static_cast<int>(day - world.shared<Opening>().day) + 1; }
int daysOpen(const World& world) { return daysOpen(world, world.today()); }
constexpr int kServerGifts = 30;  // one for each of the first days

namespace GrowGiftColumn {
enum : size_t { Rewards = 0 };
}

constexpr size_t kThingsADay = 5;

// --- Shares of the day ---

const Thing kMonthShare = ingots(120), kWeekShare = ingots(100), kSupremeShare = ingots(100);

std::vector<Thing> vipAward(const World& world, const Role& role) {
  constexpr uint32_t kIngots[] = {0,   10,  10,  15,  15,  30,  30,  50,  60,  80, 100,
                                  120, 130, 150, 160, 170, 180, 200, 300, 400, 500};
  const int silverOfDay = world.tables["Moneytreevip"][role.vip].number(MoneyTreeVipColumn::Welfare);
  return {ingots(kIngots[std::min<size_t>(role.vip, std::size(kIngots) - 1)]),
          silver(static_cast<uint32_t>(silverOfDay))};
}

void takeCardShare(Session& session, Reader& request) {
  const uint8_t number = request.u8();
  Cards& cards = session.role->state<Cards>();
  Cards::Card& card = number == 0 ? cards.month : cards.week;
  Transaction transaction(session);
  transaction.require(number <= 1 && card.days > 0, Refusal::NotPossible).require(!card.taken, Refusal::DoneForToday);
  transaction.addReward(number == 0 ? kMonthShare : kWeekShare);
  if (!transaction.commit()) return;
  card.taken = true;
  transaction.sendBalances();
  session.send(2, 39, Body().u8(number).u8(static_cast<uint8_t>(card.days)));
}

void takeSupremeShare(Session& session, Reader&) {
  Cards& cards = session.role->state<Cards>();
  Transaction transaction(session);
  transaction.require(cards.supreme, Refusal::NotPossible).require(!cards.supremeTaken, Refusal::DoneForToday);
  transaction.addReward(kSupremeShare);
  if (!transaction.commit()) return;
  cards.supremeTaken = true;
  transaction.sendBalances();
  session.send(2, 58);
}

void takeVipAward(Session& session, Reader&) {
  const Role& role = *session.role;
  Welfare& welfare = session.role->state<Welfare>();
  const std::vector<Thing> award = vipAward(session.world, role);
  Transaction transaction(session);
  transaction.require(role.vip > 0, Refusal::VipTooLow).require(!welfare.vipTaken, Refusal::DoneForToday);
  transaction.addReward(award);
  if (!transaction.commit()) return;
  welfare.vipTaken = true;
  transaction.sendBalances();
  session.send(2, 43, Body().u32(award.back().count));
}

// --- The first days ---

std::vector<Thing> serverGift(const World& world, int day) {
  return thingsAt(world.tables["newServerAward"][day], DayGiftColumn::Rewards, kThingsADay);
}

void takeServerGift(Session& session, Reader&) {
  Welfare& welfare = session.role->state<Welfare>();
  const int day = welfare.serverGift + 1, open = daysOpen(session.world);
  Transaction transaction(session);
  transaction.require(day <= open && open <= kServerGifts, Refusal::NotPossible);
  transaction.addReward(serverGift(session.world, day));
  if (!transaction.commit()) return;
  welfare.serverGift = day;
  transaction.sendBalances();
  session.send(2, 45, Body().u8(static_cast<uint8_t>(day)).raw(rewardList(transaction.gains()).bytes()));
}

void sendFirstDays(Session& session) {
  const Welfare& welfare = session.role->state<Welfare>();
  session.send(14, 6, Body().u8(static_cast<uint8_t>(welfare.days)).u8(welfare.daysClaimed));
}

void takeDayGift(Session& session, Reader& request) {
  const int day = request.u8();
  Welfare& welfare = session.role->state<Welfare>();
  const bool possible = day >= 1 && day <= welfare.days;
  Transaction transaction(session);
  transaction.require(possible && !(welfare.daysClaimed >> (day - 1) & 1), Refusal::NotPossible);
  transaction.addReward(thingsAt(session.world.tables["Crazy7daysReward"][day], DayGiftColumn::Rewards, kThingsADay));
  if (!transaction.commit()) return;
  welfare.daysClaimed |= static_cast<uint8_t>(1 << (day - 1));
  transaction.sendBalances();
  session.send(14, 7, rewardList(transaction.gains()));
  sendFirstDays(session);
}

// --- The growth gift, for those who recharge after their first time ---

void takeGrowGift(Session& session, Reader&) {
  constexpr size_t kThings = 10;
  Transaction transaction(session);
  transaction.require(session.role->state<Ledger>().growGift() == Ledger::Claimable, Refusal::NotPossible)
      .sendStatsLater();
  transaction.addReward(thingsAt(session.world.tables["growgift"].front(), GrowGiftColumn::Rewards, kThings));
  if (!transaction.commit()) return;
  session.role->state<Ledger>().growGiftTaken = true;
  transaction.sendBalances();
  Body body;
  for (const Gain& gain : std::span(transaction.gains()).first(std::min(transaction.gains().size(), kThings))) {
    body.u8(gain.thing.kind).u16(gain.thing.id).u64(gain.uid).u16(static_cast<uint16_t>(gain.thing.count)).u64(0);
  }
  session.send(2, 60, body.padTo(210));
}

void exchangeCoins(Session& session, Reader& request) {
  constexpr int kForAnIngot = 10;
  const int32_t coins = request.i32();
  Transaction transaction(session);
  transaction.require(coins >= kForAnIngot, Refusal::NotPossible);
  const auto exchanged = static_cast<uint32_t>(std::max(coins, 0) / kForAnIngot);
  transaction.addCost({Thing::Glint, 0, exchanged * kForAnIngot}).addReward(ingots(exchanged));
  if (!transaction.commit()) return;
  transaction.sendBalances();
  session.send(2, 61);
}

// --- Time ---

// Nobody loses what he has paid for because he forgot to ask for it.
void mailShares(World& world, Role& role) {
  const Cards& cards = role.state<Cards>();
  std::vector<Thing> shares;
  if (cards.month.days > 0 && !cards.month.taken) shares.push_back(kMonthShare);
  if (cards.week.days > 0 && !cards.week.taken) shares.push_back(kWeekShare);
  if (cards.supreme && !cards.supremeTaken) shares.push_back(kSupremeShare);
  if (role.vip > 0 && !role.state<Welfare>().vipTaken) {
    std::ranges::copy(vipAward(world, role), std::back_inserter(shares));
  }
  if (shares.empty()) return;
  sendMail(world, role,
           {.title = "每日福利", .text = "你有一天的福利没有领取，随信附上。", .things = std::move(shares)});
}

// They end for everybody on the same day.
void mailServerGifts(World& world, Role& role) {
  int& last = role.state<Welfare>().serverGift;
  if (daysOpen(world, role.today) > kServerGifts || daysOpen(world) <= kServerGifts || last >= kServerGifts) return;
  std::vector<Thing> gifts;
  while (last < kServerGifts) {
    std::ranges::copy(serverGift(world, ++last), std::back_inserter(gifts));
  }
  sendMail(world, role,
           {.title = "开服礼包", .text = "开服礼包已经发完，你还没有领取的都在信里。", .things = std::move(gifts)});
}

void endDay(World& world, Role& role) {
  mailShares(world, role);
  mailServerGifts(world, role);
}

void beginDay(World& world, Role& role) {
  Opening& opening = world.shared<Opening>();
  if (opening.day == 0) opening.day = world.today();
  Welfare& welfare = role.state<Welfare>();
  if (welfare.since == 0) welfare.since = world.today();
  beginVipDays(world, role);
  welfare.days = std::min(welfare.days + 1, kFirstDays);
  welfare.vipTaken = false;
  Cards& cards = role.state<Cards>();
  for (Cards::Card* card : {&cards.month, &cards.week}) {
    card->days = std::max(0, card->days - 1);
    if (card->days > 0) card->lastDay = world.today();
    card->taken = false;
  }
  cards.supremeTaken = false;
}

// 1 to 7, and then 0.
int32_t firstDay(const World& world, int64_t since) {
  const int64_t days = since ? world.today() - since + 1 : 0;
  return static_cast<int32_t>(days <= kFirstDays ? days : 0);
}

void sendDays(Session& session) {
  sendCards(session);
  sendDayBonuses(session);
  sendFirstDays(session);
}

void describe(const World& world, const Role& role, Record& record) {
  const Welfare& welfare = role.state<Welfare>();
  record.set<uint8_t>(559, welfare.vipTaken).set<uint8_t>(564, static_cast<uint8_t>(welfare.serverGift));
  record.set<uint16_t>(565, static_cast<uint16_t>(daysOpen(world)));
  record.set<uint8_t>(577, role.state<Cards>().supremeState()).set<uint8_t>(578, role.state<Ledger>().growGift());
}

const AddArea welfare({
    .requestHandlers = {{2, 39, takeCardShare},
                        {2, 43, takeVipAward},
                        {2, 45, takeServerGift},
                        {2, 58, takeSupremeShare},
                        {2, 60, takeGrowGift},
                        {2, 61, exchangeCoins},
                        {14, 7, takeDayGift}},
    .fillPlayerRecord = describe,
    .onLogin = sendDays,
    .onDayEnd = endDay,
    .onDayStart = beginDay,
    .sendNewDay = sendDays,
});

}  // namespace

void beginVipDays(const World& world, Role& role) {
  int64_t& since = role.state<Welfare>().vipSince;
  if (since == 0 && role.vip > 0) since = world.today();
}

void sendDayBonuses(Session& session) {
  const Welfare& welfare = session.role->state<Welfare>();
  session.send(2, 46, Body().i32(firstDay(session.world, welfare.since)));
  session.send(2, 49, Body().i32(firstDay(session.world, welfare.vipSince)));
}

namespace NewCharGiftColumn {
enum : size_t { Bonus = 1, Multiplier = 2 };
}

int dayBonusFactor(const World& world, const Role& role, DayBonus bonus) {
  const Welfare& welfare = role.state<Welfare>();
  const int vipDay = firstDay(world, welfare.vipSince);
  int times = 1;
  for (const int day : {firstDay(world, welfare.since), vipDay <= role.vip ? vipDay : 0}) {
    if (day == 0) continue;
    const Row& row = world.tables["NewCharGift"][day];
    if (row.number(NewCharGiftColumn::Bonus) == static_cast<int>(bonus)) {
      times *= row.number(NewCharGiftColumn::Multiplier);
    }
  }
  return times;
}

}  // namespace peer
