// Gifts for players who come regularly.
//
// - Cards: each card gives the player ingots every day. He buys it with a recharge, see Recharge.cpp.
// - VIP reward: ingots and silver every day, according to the VIP level.
// - Server gifts: one for each of the server's first 30 days. A player who comes later can still claim all of them.
// - Day gifts: one for each of the first seven days on which the player comes.
// - Day bonuses: on each day of a player's first week, something is better, such as twice the experience. The same
//   bonuses apply again in his first week as a VIP. FirstDays.h declares them for the areas that they improve.
// - Growth gift: for players who have recharged at least twice.
// - Glint: the currency of the platform that sells the game. The player can exchange 10 glint for an ingot.
//
// If the player doesn't claim the ingots of his cards, the VIP reward or the server gifts in time, they come by mail.
#include <algorithm>
#include <iterator>
#include <span>
#include <utility>
#include <vector>

#include "peer/Area.h"
#include "peer/Columns.h"
#include "peer/Recharges.h"
#include "peer/Reports.h"
#include "peer/Transaction.h"
#include "peer/areas/FirstDays.h"
#include "peer/areas/Mails.h"

namespace peer {
namespace {

// Sub ids of the requests and messages. A reply has the sub id of its request.
enum PlayerMessage : uint8_t {  // main id 2
  ClaimCardIngots = 39,
  ClaimVipReward = 43,
  ClaimServerGift = 45,
  DayOfFirstWeek = 46,
  DayOfFirstVipWeek = 49,
  ClaimSupremeCardIngots = 58,
  ClaimGrowthGift = 60,
  ExchangeGlint = 61,
};
enum RewardMessage : uint8_t {  // main id 14
  DayGifts = 6,
  ClaimDayGift = 7,
};

constexpr int kServerGifts = 30;
constexpr int kDayGifts = 7;
constexpr int kBonusDays = 7;

// A role's gifts.
struct Welfare {
  static constexpr const char* kName = "welfare";

  // The role's first day, and its first day as a VIP, in days since 1970. 0 if there was none yet. The day bonuses
  // depend on them.
  int64_t since = 0;
  int64_t vipSince = 0;

  // The day gifts: the number of days on which the player has come, up to seven, and the mask of the claimed gifts (bit
  // n for day n + 1).
  int days = 0;
  uint8_t daysClaimed = 0;

  int serverGift = 0;     // number of claimed server gifts
  bool vipTaken = false;  // today's VIP reward is claimed

  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Welfare, since, vipSince, days, daysClaimed, serverGift, vipTaken)
};

// --- Cards ---

const Thing kMonthCardIngots = ingots(120);
const Thing kWeekCardIngots = ingots(100);
const Thing kSupremeCardIngots = ingots(100);

// Handles the claim of today's ingots from the month card or the week card.
void claimCardIngots(Session& session, Reader& request) {
  enum CardNumber : uint8_t { Month = 0, Week = 1 };
  const uint8_t cardNumber = request.u8();
  if (cardNumber != Month && cardNumber != Week) return session.refuse(Refusal::NotPossible);

  Cards& cards = session.role->state<Cards>();
  Cards::Card& card = cardNumber == Month ? cards.month : cards.week;
  const Thing& dailyIngots = cardNumber == Month ? kMonthCardIngots : kWeekCardIngots;

  Transaction transaction(session);
  transaction.require(card.days > 0, Refusal::NotPossible);
  transaction.require(!card.taken, Refusal::DoneForToday);
  transaction.addReward(dailyIngots);
  if (!transaction.commit()) return;

  card.taken = true;
  transaction.sendBalances();
  session.send(2, ClaimCardIngots, Body().u8(cardNumber).u8(static_cast<uint8_t>(card.days)));
}

void claimSupremeCardIngots(Session& session, Reader&) {
  Cards& cards = session.role->state<Cards>();
  Transaction transaction(session);
  transaction.require(cards.supreme, Refusal::NotPossible);
  transaction.require(!cards.supremeTaken, Refusal::DoneForToday);
  transaction.addReward(kSupremeCardIngots);
  if (!transaction.commit()) return;

  cards.supremeTaken = true;
  transaction.sendBalances();
  session.send(2, ClaimSupremeCardIngots);
}

// --- The VIP reward ---

uint32_t silverOfVipReward(const World& world, const Role& role) {
  return static_cast<uint32_t>(world.tables["Moneytreevip"][role.vip].number(MoneyTreeVipColumn::Welfare));
}

std::vector<Thing> vipReward(const World& world, const Role& role) {
  // The ingots for each VIP level from 0 on. Clients have the same list.
  constexpr uint32_t kIngots[] = {0,   10,  10,  15,  15,  30,  30,  50,  60,  80, 100,
                                  120, 130, 150, 160, 170, 180, 200, 300, 400, 500};
  const size_t vipLevel = std::min<size_t>(role.vip, std::size(kIngots) - 1);
  return {ingots(kIngots[vipLevel]), silver(silverOfVipReward(world, role))};
}

void claimVipReward(Session& session, Reader&) {
  const Role& role = *session.role;
  Welfare& welfare = session.role->state<Welfare>();
  Transaction transaction(session);
  transaction.require(role.vip > 0, Refusal::VipTooLow);
  transaction.require(!welfare.vipTaken, Refusal::DoneForToday);
  transaction.addReward(vipReward(session.world, role));
  if (!transaction.commit()) return;

  welfare.vipTaken = true;
  transaction.sendBalances();
  const uint32_t silverCount = silverOfVipReward(session.world, role);  // clients know the number of ingots
  session.send(2, ClaimVipReward, Body().u32(silverCount));
}

// --- Server gifts ---

// The opening of the server, which is the same for all roles.
struct Opening {
  static constexpr const char* kName = "opening";
  int64_t day = 0;  // the server's first day, in days since 1970
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Opening, day)
};

// Returns the number of a day since the server's opening, from 1 for the first day. `day` is in days since 1970.
int serverDay(const World& world, int64_t day) { return static_cast<int>(day - world.shared<Opening>().day) + 1; }

int serverDayToday(const World& world) { return serverDay(world, world.today()); }

// Returns the things in the gift for a day. `table` is newServerAward or Crazy7daysReward, which have a row for each
// day.
std::vector<Thing> giftOfDay(const World& world, const char* table, int day) {
  constexpr size_t kThings = 5;
  return thingsAt(world.tables[table][day], DayGiftColumn::Rewards, kThings);
}

std::vector<Thing> serverGift(const World& world, int day) { return giftOfDay(world, "newServerAward", day); }

// Handles the claim of the first server gift that the player hasn't claimed yet. There is a gift for each of the
// server's first 30 days. He can claim it on its day, or later within these 30 days.
void claimServerGift(Session& session, Reader&) {
  Welfare& welfare = session.role->state<Welfare>();
  const int giftNumber = welfare.serverGift + 1;
  const int today = serverDayToday(session.world);
  const bool canClaim = giftNumber <= today && today <= kServerGifts;

  Transaction transaction(session);
  transaction.require(canClaim, Refusal::NotPossible);
  transaction.addReward(serverGift(session.world, giftNumber));
  if (!transaction.commit()) return;

  welfare.serverGift = giftNumber;
  transaction.sendBalances();
  const Body things = rewardList(transaction.gains());
  session.send(2, ClaimServerGift, Body().u8(static_cast<uint8_t>(giftNumber)).raw(things.bytes()));
}

// --- Day gifts ---

void sendDayGifts(Session& session) {
  const Welfare& welfare = session.role->state<Welfare>();
  session.send(14, DayGifts, Body().u8(static_cast<uint8_t>(welfare.days)).u8(welfare.daysClaimed));
}

// Handles the claim of the gift for one of the first seven days on which the player has come.
void claimDayGift(Session& session, Reader& request) {
  const int day = request.u8();
  Welfare& welfare = session.role->state<Welfare>();
  const bool isReached = day >= 1 && day <= welfare.days;
  if (!isReached) return session.refuse(Refusal::NotPossible);

  const auto dayBit = static_cast<uint8_t>(1 << (day - 1));
  const bool isClaimed = (welfare.daysClaimed & dayBit) != 0;
  Transaction transaction(session);
  transaction.require(!isClaimed, Refusal::NotPossible);
  transaction.addReward(giftOfDay(session.world, "Crazy7daysReward", day));
  if (!transaction.commit()) return;

  welfare.daysClaimed |= dayBit;
  transaction.sendBalances();
  session.send(14, ClaimDayGift, rewardList(transaction.gains()));
  sendDayGifts(session);
}

// --- Day bonuses ---

// NewCharGift: the bonuses of the seven days.
namespace BonusColumn {
enum : size_t {
  Kind = 1,  // a DayBonus
  Multiplier = 2
};
}

// Returns the number of today, 1 to 7, in the week that begins with `firstDay`. Returns 0 after this week. Also returns
// 0 if `firstDay` is 0, because the week hasn't begun.
int32_t dayOfFirstWeek(const World& world, int64_t firstDay) {
  if (firstDay == 0) return 0;
  const int64_t day = world.today() - firstDay + 1;
  return day <= kBonusDays ? static_cast<int32_t>(day) : 0;
}

// Returns the multiplier that a bonus has on one of the seven days. Returns 1 if the day has another bonus. Also
// returns 1 if `day` is 0, which stands for all days outside the first week.
int multiplierOfDay(const World& world, int day, DayBonus bonus) {
  if (day == 0) return 1;
  const Row& row = world.tables["NewCharGift"][day];
  const bool hasBonus = row.number(BonusColumn::Kind) == static_cast<int>(bonus);
  return hasBonus ? row.number(BonusColumn::Multiplier) : 1;
}

// --- The growth gift, and glint ---

// Handles the claim of the growth gift, which is for players who have recharged at least twice.
void claimGrowthGift(Session& session, Reader&) {
  // The table has a single row. It has no id, so the things begin in column 0.
  constexpr size_t kFirstThing = 0, kThings = 10;
  const Row& gift = session.world.tables["growgift"].front();
  Ledger& ledger = session.role->state<Ledger>();

  Transaction transaction(session);
  transaction.require(ledger.growthGiftState() == Ledger::Claimable, Refusal::NotPossible).sendStatsLater();
  transaction.addReward(thingsAt(gift, kFirstThing, kThings));
  if (!transaction.commit()) return;

  ledger.growGiftTaken = true;
  transaction.sendBalances();

  // The reply always has ten records, and unused ones are empty. There can be more than ten gains, because equal pieces
  // of equipment are separate gains. Then the last ones are left out.
  constexpr size_t kRecords = 10, kRecordSize = 21;
  const std::span<const Gain> gains = transaction.gains();
  Body reply;
  for (const Gain& gain : gains.first(std::min(gains.size(), kRecords))) {
    const auto count = static_cast<uint16_t>(gain.thing.count);
    reply.u8(gain.thing.kind).u16(gain.thing.id).u64(gain.uid).u16(count).zeros(8);
  }
  session.send(2, ClaimGrowthGift, reply.padTo(kRecords * kRecordSize));
}

// Exchanges glint for ingots. If the requested amount isn't a multiple of 10, the player keeps the rest.
void exchangeGlint(Session& session, Reader& request) {
  constexpr int kGlintPerIngot = 10;
  const int32_t offeredGlint = request.i32();
  const auto ingotCount = static_cast<uint32_t>(std::max(offeredGlint, 0) / kGlintPerIngot);
  const Thing usedGlint = {.kind = Thing::Glint, .count = ingotCount * kGlintPerIngot};

  Transaction transaction(session);
  transaction.require(ingotCount > 0, Refusal::NotPossible);
  transaction.addCost(usedGlint).addReward(ingots(ingotCount));
  if (!transaction.commit()) return;

  transaction.sendBalances();
  session.send(2, ExchangeGlint);
}

// --- Ends of days ---

// Mails the ingots of the cards and the VIP reward, unless the player has claimed them. He must not lose them, because
// he has paid for them.
void mailDailyGifts(World& world, Role& role) {
  const Cards& cards = role.state<Cards>();
  std::vector<Thing> things;
  if (cards.month.days > 0 && !cards.month.taken) things.push_back(kMonthCardIngots);
  if (cards.week.days > 0 && !cards.week.taken) things.push_back(kWeekCardIngots);
  if (cards.supreme && !cards.supremeTaken) things.push_back(kSupremeCardIngots);
  if (role.vip > 0 && !role.state<Welfare>().vipTaken) {
    std::ranges::copy(vipReward(world, role), std::back_inserter(things));
  }
  if (things.empty()) return;
  sendMail(world, role,
           {.title = "每日福利", .text = "你有一天的福利没有领取，随信附上。", .things = std::move(things)});
}

// Mails the server gifts that the player hasn't claimed. This happens once: when the 30 days in which he could claim
// them have ended since his last day in the game.
void mailServerGifts(World& world, Role& role) {
  int& claimedGifts = role.state<Welfare>().serverGift;
  const int endedDay = serverDay(world, role.today);  // role.today is still the old day
  const bool hasTimeEnded = endedDay <= kServerGifts && serverDayToday(world) > kServerGifts;
  if (!hasTimeEnded || claimedGifts >= kServerGifts) return;

  std::vector<Thing> things;
  for (int giftNumber = claimedGifts + 1; giftNumber <= kServerGifts; ++giftNumber) {
    std::ranges::copy(serverGift(world, giftNumber), std::back_inserter(things));
  }
  claimedGifts = kServerGifts;
  sendMail(world, role,
           {.title = "开服礼包", .text = "开服礼包已经发完，你还没有领取的都在信里。", .things = std::move(things)});
}

void endDay(World& world, Role& role) {
  mailDailyGifts(world, role);
  mailServerGifts(world, role);
}

// --- New days ---

// Uses up a day of a card, and lets the player claim the ingots of the new day.
void startCardDay(const World& world, Cards::Card& card) {
  card.days = std::max(0, card.days - 1);
  if (card.days > 0) card.lastDay = world.today();
  card.taken = false;
}

void startDay(World& world, Role& role) {
  // The server's first day is the first day of its first role.
  Opening& opening = world.shared<Opening>();
  if (opening.day == 0) opening.day = world.today();

  // The first days of a new role and of a new VIP have bonuses.
  Welfare& welfare = role.state<Welfare>();
  const bool isNewRole = welfare.since == 0;
  if (isNewRole) welfare.since = world.today();
  beginVipDays(world, role);

  // The player can claim today's rewards. There are day gifts only for the first seven days.
  welfare.days = std::min(welfare.days + 1, kDayGifts);
  welfare.vipTaken = false;
  Cards& cards = role.state<Cards>();
  startCardDay(world, cards.month);
  startCardDay(world, cards.week);
  cards.supremeTaken = false;
}

void sendGifts(Session& session) {
  sendCards(session);
  sendBonusDays(session);
  sendDayGifts(session);
}

void fillPlayerRecord(const World& world, const Role& role, Record& record) {
  // Offsets in the record.
  constexpr size_t kIsVipRewardClaimed = 559, kClaimedServerGifts = 564, kServerDay = 565;
  constexpr size_t kSupremeCard = 577, kGrowthGift = 578;

  const Welfare& welfare = role.state<Welfare>();
  record.set<uint8_t>(kIsVipRewardClaimed, welfare.vipTaken);
  record.set<uint8_t>(kClaimedServerGifts, static_cast<uint8_t>(welfare.serverGift));
  record.set<uint16_t>(kServerDay, static_cast<uint16_t>(serverDayToday(world)));
  record.set<uint8_t>(kSupremeCard, role.state<Cards>().supremeState());
  record.set<uint8_t>(kGrowthGift, role.state<Ledger>().growthGiftState());
}

const AddArea welfare({
    .requestHandlers = {{2, ClaimCardIngots, claimCardIngots},
                        {2, ClaimVipReward, claimVipReward},
                        {2, ClaimServerGift, claimServerGift},
                        {2, ClaimSupremeCardIngots, claimSupremeCardIngots},
                        {2, ClaimGrowthGift, claimGrowthGift},
                        {2, ExchangeGlint, exchangeGlint},
                        {14, ClaimDayGift, claimDayGift}},
    .fillPlayerRecord = fillPlayerRecord,
    .onLogin = sendGifts,
    .onDayEnd = endDay,
    .onDayStart = startDay,
    .sendNewDay = sendGifts,
});

}  // namespace

void beginVipDays(const World& world, Role& role) {
  int64_t& firstDay = role.state<Welfare>().vipSince;
  if (firstDay == 0 && role.vip > 0) firstDay = world.today();
}

void sendBonusDays(Session& session) {
  const Welfare& welfare = session.role->state<Welfare>();
  session.send(2, DayOfFirstWeek, Body().i32(dayOfFirstWeek(session.world, welfare.since)));
  session.send(2, DayOfFirstVipWeek, Body().i32(dayOfFirstWeek(session.world, welfare.vipSince)));
}

int dayBonusFactor(const World& world, const Role& role, DayBonus bonus) {
  const Welfare& welfare = role.state<Welfare>();
  const int day = dayOfFirstWeek(world, welfare.since);
  const int vipDay = dayOfFirstWeek(world, welfare.vipSince);
  const int requiredVipLevel = vipDay;  // level 1 on the first day, level 2 on the second one, and so on
  const bool isVipLevelSufficient = role.vip >= requiredVipLevel;
  const int vipMultiplier = isVipLevelSufficient ? multiplierOfDay(world, vipDay, bonus) : 1;
  return multiplierOfDay(world, day, bonus) * vipMultiplier;
}

}  // namespace peer
