// Exploration: the heroes search caves for skills and skill pieces.
//
// There are six caves, and deeper ones have better skills. After each exploration, the heroes either find the way to
// the next cave or begin with the first one again. An exploration costs silver or ingots. For ingots, they always find
// something, and reach the next cave more often. After an exploration for silver, they have to rest for five minutes.
// Rests add up, and with more than half an hour of rest ahead, the heroes refuse to go.
#include <algorithm>
#include <vector>

#include "peer/Area.h"
#include "peer/Reports.h"
#include "peer/Transaction.h"
#include "peer/areas/Cells.h"
#include "peer/areas/Skills.h"

namespace peer {
namespace {

enum SkillRequest : uint8_t { Explore = 3 };  // the reply has the same sub id

constexpr int kCaves = 6;

// SkillExplore: the silver price of a cave, and the first of the four things to find there. Each of the others is
// `FindWidth` columns after the one before it.
namespace CaveColumn {
enum : size_t { Price = 3, FindKind = 4, FindId = 5, FindWidth = 2 };
}

// SkillExploreVip, by VIP level: the explorations per day, and the prices in ingots. The price depends on the number of
// explorations for ingots that the player has left today.
namespace ExplorationColumn {
enum : size_t { SilverPerDay = 1, IngotPrices = 2, IngotsPerDay = 13 };
}

const Row& explorationRow(const World& world, const Role& role) { return world.tables["SkillExploreVip"][role.vip]; }

struct ExplorationsLeft {
  int forSilver;
  int forIngots;
};

ExplorationsLeft explorationsLeftToday(const World& world, const Role& role) {
  const auto& state = role.state<Mastery>();
  const Row& row = explorationRow(world, role);
  return {.forSilver = std::max(row.number(ExplorationColumn::SilverPerDay) - state.silverTrips, 0),
          .forIngots = std::max(row.number(ExplorationColumn::IngotsPerDay) - state.goldTrips, 0)};
}

// Returns the price in ingots. It is the same for 50 explorations in a row.
uint32_t ingotPrice(const World& world, const Role& role, int explorationsLeft) {
  const auto index = static_cast<size_t>((explorationsLeft + 49) / 50);
  return amountAt(explorationRow(world, role), ExplorationColumn::IngotPrices + index);
}

uint32_t secondsOfRestLeft(const World& world, const Role& role) {
  return world.secondsUntil(role.state<Mastery>().restedAt);
}

Thing findInCave(const Row& cave, size_t index) {
  const size_t offset = CaveColumn::FindWidth * index;
  const auto kind = static_cast<Thing::Kind>(cave.number(CaveColumn::FindKind + offset));
  return {kind, idAt(cave, CaveColumn::FindId + offset), 1};
}

// Draws what the heroes find. The first thing of a cave is a skill piece, and the three others are skills.
std::vector<Thing> drawFinds(Random& random, const Row& cave, bool isForIngots, bool hasOmens) {
  std::vector<Thing> finds;
  const bool hasPiece = random.chance(isForIngots ? 100 : 80);
  if (hasPiece) finds.push_back(findInCave(cave, 0));

  int skillCount = random.chance(isForIngots ? 100 : 40) ? 1 : 0;
  if (hasOmens) ++skillCount;
  for (int i = 0; i < skillCount; ++i) {
    finds.push_back(findInCave(cave, static_cast<size_t>(random.between(1, 3))));
  }
  return finds;
}

void explore(Session& session, Reader& request) {
  constexpr int64_t kRest = 5 * 60 * 1000, kLongestRest = 30 * 60 * 1000;  // milliseconds
  World& world = session.world;
  Role& role = *session.role;
  Mastery& state = role.state<Mastery>();
  const bool isForIngots = request.u8() != 0;
  const Row& cave = world.tables["SkillExplore"].at(static_cast<size_t>(state.cave));
  const ExplorationsLeft left = explorationsLeftToday(world, role);
  const bool isAnyLeft = isForIngots ? left.forIngots > 0 : left.forSilver > 0;
  const Thing price =
      isForIngots ? ingots(ingotPrice(world, role, left.forIngots)) : silver(amountAt(cave, CaveColumn::Price));
  const std::vector<Thing> finds = drawFinds(world.random, cave, isForIngots, state.omens);

  Transaction transaction(session);
  transaction.require(world.hasPassed(state.restedAt - kLongestRest), Refusal::NotYet)
      .require(isAnyLeft, Refusal::DoneForToday)
      .addCost(price)
      .addReward(finds);
  if (!transaction.commit()) return;

  if (isForIngots) {
    ++state.goldTrips;
  } else {
    ++state.silverTrips;
    state.restedAt = std::max(state.restedAt, world.now()) + kRest;
  }

  // In the deepest cave, the heroes see omens. They find one more skill in the next exploration.
  state.omens = state.cave == kCaves - 1;
  const bool isWayFound = world.random.chance(isForIngots ? 80 : 50);
  state.cave = isWayFound ? (state.cave + 1) % kCaves : 0;

  transaction.sendGainedThings();
  transaction.sendBalances();
  const ExplorationsLeft leftNow = explorationsLeftToday(world, role);
  session.send(6, Explore,
               Body()
                   .u64(secondsOfRestLeft(world, role))
                   .u8(static_cast<uint8_t>(state.cave))
                   .zeros(1)
                   .u16(static_cast<uint16_t>(leftNow.forSilver))
                   .u16(static_cast<uint16_t>(leftNow.forIngots))
                   .u8(state.omens));
  carry(session, transaction.gains());
}

void fillPlayerRecord(const World& world, const Role& role, Record& record) {
  // Offsets
  constexpr size_t kRestLeft = 37, kCave = 45, kSilverExplorationsLeft = 46, kIngotExplorationsLeft = 48;
  const ExplorationsLeft left = explorationsLeftToday(world, role);
  record.set<int64_t>(kRestLeft, secondsOfRestLeft(world, role));
  record.set<uint8_t>(kCave, static_cast<uint8_t>(role.state<Mastery>().cave));
  record.set<uint16_t>(kSilverExplorationsLeft, static_cast<uint16_t>(left.forSilver));
  record.set<uint16_t>(kIngotExplorationsLeft, static_cast<uint16_t>(left.forIngots));
}

void resetDailyExplorations(World&, Role& role) {
  Mastery& state = role.state<Mastery>();
  state.silverTrips = 0;
  state.goldTrips = 0;
}

const AddArea exploration({
    .requestHandlers = {{6, Explore, explore}},
    .fillPlayerRecord = fillPlayerRecord,
    .onDayStart = resetDailyExplorations,
});

}  // namespace
}  // namespace peer
