// Daily benefits of guild members: check-ins, the shop and the exercise room.
//
// - A check-in is a donation to the guild. There are three tiers: the first costs silver, the others cost ingots. The
//   VIP level decides how often a member can check in.
// - A check-in brings the member contribution points. The guild's fund receives the same number of points, and the
//   guild gains experience.
// - The shop sells items for contribution points, a limited number of each per day. A guild of level 1 has two items on
//   offer, and each further level adds one.
// - In the exercise room, members buy experience for ingots. The room's level decides how much experience an exercise
//   brings, how often a member can exercise each day, and up to which level players can use the room. The officers
//   build the room and raise its level, and the guild's fund pays for that.
#include <algorithm>

#include "peer/Area.h"
#include "peer/Reports.h"
#include "peer/Shops.h"
#include "peer/Transaction.h"
#include "peer/areas/Guilds.h"

namespace peer {
namespace {

// Sub ids of main id 21. A reply has the same sub id as its request.
enum GuildMessage : uint8_t { CheckIn = 11, ViewShop = 13, BuyGoods = 14, BuildExerciseRoom = 23, Exercise = 24 };
// Sub id of main id 2.
enum NewDayMessage : uint8_t { ExercisesToday = 56 };

// --- Check-ins ---

// Checks a member in: he pays silver or ingots, and receives contribution points.
void checkIn(Session& session, Reader& request) {
  const World& world = session.world;
  Role& role = *session.role;
  std::array<uint8_t, 3>& checkInsByTier = role.state<GuildDay>().checkIns;

  const uint8_t tier = request.u8();
  if (tier < 1 || tier > checkInsByTier.size()) return session.refuse(Refusal::NotPossible);
  const Membership membership = requireMembership(session);
  if (!membership) return;

  uint8_t& checkInsOfTier = checkInsByTier[tier - 1u];
  const size_t limitColumn = tier;  // columns 1 to 3 have the limits for tiers 1 to 3
  const int limit = world.tables["SociatySignin"][role.vip].number(limitColumn);
  const Row& award = world.tables["SociatySigninAward"].at(tier - 1u);
  const auto price = static_cast<uint32_t>(award.number(CheckInColumn::Price));
  const auto contribution = static_cast<uint32_t>(award.number(CheckInColumn::Contribution));
  Transaction transaction(session);
  transaction.require(checkInsOfTier < limit, Refusal::DoneForToday)
      .addCost(tier == 1 ? silver(price) : ingots(price))
      .addReward(contributionPoints(contribution));
  if (!transaction.commit()) return;

  role.countAction(DailyAction::GuildCheckIn);
  addCheckIn(world, *membership.guild, *membership.member, tier);
  ++checkInsOfTier;
  sendGuildBalances(session);
  session.send(21, CheckIn, Body().u8(tier).u8(checkInsOfTier));
}

// --- The shop ---

// An item in the guild's shop.
struct Goods {
  uint16_t item;
  uint32_t price;  // contribution points
  uint16_t stock;  // pieces for each member and day
};
// All goods, in the order in which the guild's levels add them. Messages number them in this order, from 1 on.
constexpr Goods kGoods[]{{500, 1, 5},  {502, 2, 9},   {501, 2, 5},   {1500, 40, 5},  {604, 60, 3},
                         {504, 80, 3}, {6010, 90, 5}, {509, 150, 2}, {6001, 200, 2}, {1200, 300, 1}};

// Returns how often the role can still buy these goods today.
uint16_t stockLeft(const Role& role, uint32_t goodsNumber) {
  const std::map<uint32_t, uint32_t>& purchases = role.state<GuildDay>().bought;
  const auto purchase = purchases.find(goodsNumber);
  const uint32_t bought = purchase == purchases.end() ? 0 : purchase->second;
  return static_cast<uint16_t>(kGoods[goodsNumber - 1].stock - bought);
}

// Returns the number of goods on offer. A guild of level 1 offers the first two of kGoods, and each further level adds
// the next one.
uint32_t offerCount(const Guild& guild) {
  return static_cast<uint32_t>(std::min<size_t>(guild.level + 1, std::size(kGoods)));
}

void sendShop(Session& session, Reader&) {
  const Membership membership = requireMembership(session);
  if (!membership) return;
  const Role& role = *session.role;

  std::vector<Offer> offers;
  for (uint32_t number = 1; number <= offerCount(*membership.guild); ++number) {
    const Goods& goods = kGoods[number - 1];
    // Useless goods are shown as sold out, so that the others keep their numbers.
    const uint16_t stock = isUseful(session.world, role, goods.item) ? stockLeft(role, number) : uint16_t{0};
    offers.push_back({Thing::Item, goods.item, stock, Thing::Contribution, goods.price});
  }
  session.send(21, ViewShop, offerList(offers));
}

void buyGoods(Session& session, Reader& request) {
  const Membership membership = requireMembership(session);
  if (!membership) return;
  Role& role = *session.role;

  const uint16_t number = request.u16();
  const uint16_t count = request.u16();  // clients always send 1
  const bool isOffered = number >= 1 && number <= offerCount(*membership.guild);
  if (!isOffered || count != 1) return session.refuse(Refusal::NotPossible);

  const Goods& goods = kGoods[number - 1];
  Transaction transaction(session);
  transaction.require(stockLeft(role, number) > 0, Refusal::DoneForToday)
      .addCost(contributionPoints(goods.price))
      .addReward(item(goods.item));
  if (!transaction.commit()) return;

  ++role.state<GuildDay>().bought[number];
  transaction.sendBalances();
  sendMembership(session);
  // In this message, the stats follow the record even for an item, which has none.
  const Gain& bought = transaction.gains().front();
  const Body record = rewardRecord(bought);
  const Body stats = newPieceStats(bought);
  session.send(21, BuyGoods, Body().u16(number).u16(stockLeft(role, number)).raw(record.bytes()).raw(stats.bytes()));
}

// --- The exercise room ---

// Columns of SociatyExpRoom, which has a row for each level of the room. BuildingColumn has the other columns.
namespace ExerciseRoomColumn {
enum : size_t {
  LevelLimit = 3,  // only players below it can exercise
  Price = 4,       // ingots
  Experience = 5,
  ExercisesPerDay = 6
};
}

void buildExerciseRoom(Session& session, Reader&) {
  const Membership membership = requireMembership(session, GuildMember::Officer);
  if (!membership) return;
  Guild& guild = *membership.guild;

  const std::optional<Refusal> refusal = raiseExerciseRoom(session.world, guild, session.role->id);
  if (refusal) return session.refuse(*refusal);
  sendGuildUpdate(session.world, guild);
  const auto level = static_cast<uint8_t>(guild.exerciseRoom);
  session.send(21, BuildExerciseRoom, Body().u32(guild.fund).u8(level));
}

// Sells a member an exercise in the guild's exercise room, which brings him experience.
void exercise(Session& session, Reader&) {
  const Membership membership = requireMembership(session);
  if (!membership) return;
  const World& world = session.world;
  Role& role = *session.role;
  uint8_t& exercises = role.state<GuildDay>().exercises;

  const int roomLevel = membership.guild->exerciseRoom;
  const Row& room = world.tables["SociatyExpRoom"][roomLevel];
  const auto price = static_cast<uint32_t>(room.number(ExerciseRoomColumn::Price));
  const auto experience = static_cast<uint32_t>(room.number(ExerciseRoomColumn::Experience));
  const bool canUseRoom = roomLevel > 0 && role.level < room.number(ExerciseRoomColumn::LevelLimit);
  Transaction transaction(session);
  transaction.require(canUseRoom, Refusal::NotPossible)
      .require(exercises < room.number(ExerciseRoomColumn::ExercisesPerDay), Refusal::DoneForToday)
      .addCost(ingots(price));
  if (!transaction.commit()) return;

  ++exercises;
  const uint16_t formerLevel = role.level;
  const bool hasLevelRisen = gainExperience(world, role, experience);
  transaction.sendBalances();
  sendLevel(session);
  if (hasLevelRisen) callAreas(&Area::onLevelUp, session);

  const auto levelsGained = static_cast<uint8_t>(role.level - formerLevel);
  session.send(21, Exercise, Body().u8(exercises).u32(experience).u8(levelsGained));
}

// --- The player record and new days ---

// Resets the numbers of the role's daily actions in its guild, and the check-in that other members see.
void beginDay(World& world, Role& role) {
  GuildDay& day = role.state<GuildDay>();
  day = {.listed = day.listed};  // `listed` isn't daily
  if (Guild* guild = findGuildByMember(world, role.id)) guild->findMember(role.id)->checkIn = 0;
}

void sendNewDay(Session& session) {
  sendMembership(session);
  session.send(2, ExercisesToday, Body().u8(session.role->state<GuildDay>().exercises));
}

void fillPlayerRecord(const World&, const Role& role, Record& record) {
  constexpr size_t kExercisesOffset = 576;
  record.set<uint8_t>(kExercisesOffset, role.state<GuildDay>().exercises);
}

const AddArea guildBenefits({
    .requestHandlers = {{21, CheckIn, checkIn},
                        {21, ViewShop, sendShop},
                        {21, BuyGoods, buyGoods},
                        {21, BuildExerciseRoom, buildExerciseRoom},
                        {21, Exercise, exercise}},
    .fillPlayerRecord = fillPlayerRecord,
    .onDayStart = beginDay,
    .sendNewDay = sendNewDay,
});

}  // namespace
}  // namespace peer
