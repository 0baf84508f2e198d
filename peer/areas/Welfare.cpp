// What players get for being there: shares of their cards, the VIP's daily award, and the gifts of the first days.
#include <algorithm>

#include "peer/Area.h"
#include "peer/Columns.h"
#include "peer/Deal.h"
#include "peer/Recharges.h"
#include "peer/Reports.h"
#include "peer/areas/FirstDays.h"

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
int daysOpen(const World& world) { return static_cast<int>(world.today() - world.shared<Opening>().day) + 1; }

// The gifts of the first days.
namespace DayGiftColumn {
enum : size_t { Rewards = 1 };
}
namespace GrowGiftColumn {
enum : size_t { Rewards = 0 };
}

void giveAll(Deal& deal, const Row& row, size_t column, size_t things) {
  for (size_t i = 0; i < things; ++i)
    if (const Thing thing = thingAt(row, column + 3 * i); thing.kind != Thing::Nothing) deal.gives(thing);
}

// --- Shares of the day ---

void takeCardShare(Session& session, Reader& request) {
  const uint8_t number = request.u8();
  Cards& cards = session.role->state<Cards>();
  Cards::Card& card = number == 0 ? cards.month : cards.week;
  Deal deal(session);
  deal.needs(number <= 1 && card.days > 0, Refusal::NotPossible).needs(!card.taken, Refusal::DoneForToday);
  deal.gives(ingots(number == 0 ? 120 : 100));
  if (!deal.done()) return;
  card.taken = true;
  deal.reportMoney();
  session.send(2, 39, Body().u8(number).u8(static_cast<uint8_t>(card.days)));
}

void takeSupremeShare(Session& session, Reader&) {
  Cards& cards = session.role->state<Cards>();
  Deal deal(session);
  deal.needs(cards.supreme, Refusal::NotPossible).needs(!cards.supremeTaken, Refusal::DoneForToday);
  deal.gives(ingots(100));
  if (!deal.done()) return;
  cards.supremeTaken = true;
  deal.reportMoney();
  session.send(2, 58);
}

void takeVipAward(Session& session, Reader&) {
  constexpr uint32_t kIngots[] = {0,   10,  10,  15,  15,  30,  30,  50,  60,  80, 100,
                                  120, 130, 150, 160, 170, 180, 200, 300, 400, 500};
  Role& role = *session.role;
  Welfare& welfare = role.state<Welfare>();
  const auto amount =
      static_cast<uint32_t>(session.world.tables["Moneytreevip"][role.vip].number(MoneyTreeVipColumn::Welfare));
  Deal deal(session);
  deal.needs(role.vip > 0, Refusal::VipTooLow).needs(!welfare.vipTaken, Refusal::DoneForToday);
  deal.gives(ingots(kIngots[std::min<size_t>(role.vip, std::size(kIngots) - 1)])).gives(silver(amount));
  if (!deal.done()) return;
  welfare.vipTaken = true;
  deal.reportMoney();
  session.send(2, 43, Body().u32(amount));
}

// --- The first days ---

void takeServerGift(Session& session, Reader&) {
  constexpr int kLastDay = 30;
  Welfare& welfare = session.role->state<Welfare>();
  const int day = welfare.serverGift + 1, open = daysOpen(session.world);
  Deal deal(session);
  deal.needs(day <= open && open <= kLastDay, Refusal::NotPossible);
  giveAll(deal, session.world.tables["newServerAward"][day], DayGiftColumn::Rewards, 5);
  if (!deal.done()) return;
  welfare.serverGift = day;
  deal.reportMoney();
  session.send(2, 45, Body().u8(static_cast<uint8_t>(day)).raw(rewardList(deal.gains()).bytes()));
}

void sendFirstDays(Session& session) {
  const Welfare& welfare = session.role->state<Welfare>();
  session.send(14, 6, Body().u8(static_cast<uint8_t>(welfare.days)).u8(welfare.daysClaimed));
}

void takeDayGift(Session& session, Reader& request) {
  const int day = request.u8();
  Welfare& welfare = session.role->state<Welfare>();
  const bool possible = day >= 1 && day <= welfare.days;
  Deal deal(session);
  deal.needs(possible && !(welfare.daysClaimed >> (day - 1) & 1), Refusal::NotPossible);
  giveAll(deal, session.world.tables["Crazy7daysReward"][day], DayGiftColumn::Rewards, 5);
  if (!deal.done()) return;
  welfare.daysClaimed |= static_cast<uint8_t>(1 << (day - 1));
  deal.reportMoney();
  session.send(14, 7, rewardList(deal.gains()));
  sendFirstDays(session);
}

// --- The growth gift, for those who recharge after their first time ---

void takeGrowGift(Session& session, Reader&) {
  constexpr size_t kThings = 10;
  Deal deal(session);
  deal.needs(session.role->state<Ledger>().growGift() == Ledger::Claimable, Refusal::NotPossible).withoutStats();
  giveAll(deal, session.world.tables["growgift"].front(), GrowGiftColumn::Rewards, kThings);
  if (!deal.done()) return;
  session.role->state<Ledger>().growGiftTaken = true;
  deal.reportMoney();
  Body body;
  for (const Gain& gain : std::span(deal.gains()).first(std::min(deal.gains().size(), kThings)))
    body.u8(gain.thing.kind).u16(gain.thing.id).u64(gain.uid).u16(static_cast<uint16_t>(gain.thing.count)).u64(0);
  session.send(2, 60, body.to(210));
}

void exchangeCoins(Session& session, Reader& request) {
  constexpr int kForAnIngot = 10;
  const int32_t coins = request.i32();
  Deal deal(session);
  deal.needs(coins >= kForAnIngot, Refusal::NotPossible);
  const auto exchanged = static_cast<uint32_t>(std::max(coins, 0) / kForAnIngot);
  deal.takes({Thing::PartnerCoins, 0, exchanged * kForAnIngot}).gives(ingots(exchanged));
  if (!deal.done()) return;
  deal.reportMoney();
  session.send(2, 61);
}

// --- Time ---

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
    .answers = {{2, 39, takeCardShare},
                {2, 43, takeVipAward},
                {2, 45, takeServerGift},
                {2, 58, takeSupremeShare},
                {2, 60, takeGrowGift},
                {2, 61, exchangeCoins},
                {14, 7, takeDayGift}},
    .describe = describe,
    .login = sendDays,
    .newDay = beginDay,
    .dayTurned = sendDays,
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

int multiplier(const World& world, const Role& role, DayBonus bonus) {
  const Welfare& welfare = role.state<Welfare>();
  const int vipDay = firstDay(world, welfare.vipSince);
  for (const int day : {firstDay(world, welfare.since), vipDay <= role.vip ? vipDay : 0}) {
    if (day == 0) continue;
    const Row& row = world.tables["NewCharGift"][day];
    if (row.number(NewCharGiftColumn::Bonus) == static_cast<int>(bonus))
      return row.number(NewCharGiftColumn::Multiplier);
  }
  return 1;
}

}  // namespace peer
