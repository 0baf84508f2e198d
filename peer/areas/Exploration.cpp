// Exploration: the heroes search caves for skills and skill pieces.
//
// There are six caves, and deeper ones have better skills. After each exploration, the heroes either find the way to
// the next cave or begin with the first one again. In the deepest cave, they see omens, which lead them to an
// additional skill in the next exploration.
//
// An exploration costs silver or ingots. For ingots, the heroes always find something, and reach the next cave more
// often. After an exploration for silver, they must rest for five minutes. The player can send them again before they
// have rested, but not if more than half an hour of rest has added up.
#include <algorithm>
#include <vector>

#include "peer/Area.h"
#include "peer/Reports.h"
#include "peer/Transaction.h"
#include "peer/areas/Cells.h"
#include "peer/areas/Skills.h"

namespace peer {
namespace {

// Sub ids of main id 6. The reply has the same sub id.
enum SkillRequest : uint8_t { Explore = 3 };

// Columns of the table SkillExplore, which has a row for each cave. `Silver` is the price of an exploration. Then the
// row has the four things that heroes can find there: a skill piece and three skills. Each thing has two columns.
namespace CaveColumn {
enum : size_t { Silver = 3, ThingKind = 4, ThingId = 5, ThingWidth = 2 };
}
constexpr int kCaves = 6;

// Columns of the table SkillExploreVip, which has a row for each VIP level: the daily numbers of explorations for
// silver and for ingots, and the prices in ingots.
namespace ExplorationColumn {
enum : size_t { SilverPerDay = 1, IngotPrices = 2, IngotsPerDay = 13 };
}

const Row& explorationRow(const World& world, const Role& role) { return world.tables["SkillExploreVip"][role.vip]; }

struct ExplorationsLeft {
  int forSilver;
  int forIngots;
};

ExplorationsLeft explorationsLeftToday(const World& world, const Role& role) {
  const auto& state = role.state<SkillState>();
  const Row& row = explorationRow(world, role);
  return {.forSilver = std::max(row.number(ExplorationColumn::SilverPerDay) - state.silverTrips, 0),
          .forIngots = std::max(row.number(ExplorationColumn::IngotsPerDay) - state.goldTrips, 0)};
}

// Returns the price of an exploration in ingots. The fewer explorations the player has left today, the more they cost.
// The first price in the table is for 0 remaining explorations, and is never paid. The second one is for 1 to 50, the
// third one for 51 to 100, and so on.
uint32_t ingotPrice(const World& world, const Role& role, int explorationsLeft) {
  constexpr int kExplorationsPerPrice = 50;
  const int priceIndex = (explorationsLeft + kExplorationsPerPrice - 1) / kExplorationsPerPrice;  // rounded up
  return amountAt(explorationRow(world, role), ExplorationColumn::IngotPrices + static_cast<size_t>(priceIndex));
}

uint32_t secondsOfRestLeft(const World& world, const Role& role) {
  return world.secondsUntil(role.state<SkillState>().restedAt);
}

// Indexes of the things that heroes can find in a cave: one skill piece and three skills.
constexpr int kSkillPiece = 0, kFirstSkill = 1, kLastSkill = 3;

Thing thingInCave(const Row& cave, int index) {
  const size_t offset = CaveColumn::ThingWidth * static_cast<size_t>(index);
  const auto kind = static_cast<Thing::Kind>(cave.number(CaveColumn::ThingKind + offset));
  return {kind, idAt(cave, CaveColumn::ThingId + offset), 1};
}

// Draws the things that the heroes find in a cave: a skill piece, a skill, both or nothing. With omens, they find one
// more skill.
std::vector<Thing> drawFoundThings(Random& random, const Row& cave, bool isForIngots, bool hasOmens) {
  const int piecePercent = isForIngots ? 100 : 80;
  const int skillPercent = isForIngots ? 100 : 40;
  std::vector<Thing> things;
  const bool hasPiece = random.percentChance(piecePercent);
  if (hasPiece) things.push_back(thingInCave(cave, kSkillPiece));

  int skillCount = random.percentChance(skillPercent) ? 1 : 0;
  if (hasOmens) ++skillCount;
  for (int i = 0; i < skillCount; ++i) {
    const int skill = random.between(kFirstSkill, kLastSkill);
    things.push_back(thingInCave(cave, skill));
  }
  return things;
}

// Chooses the cave of the next exploration: the next cave if the heroes find the way, otherwise the first one.
void chooseNextCave(Random& random, SkillState& state, bool isForIngots) {
  const int wayPercent = isForIngots ? 80 : 50;
  const bool isWayFound = random.percentChance(wayPercent);
  const bool isDeepestCave = state.cave == kCaves - 1;
  state.omens = isDeepestCave;
  state.cave = isWayFound && !isDeepestCave ? state.cave + 1 : 0;
}

void sendExplorationState(Session& session) {
  const SkillState& state = session.role->state<SkillState>();
  const ExplorationsLeft left = explorationsLeftToday(session.world, *session.role);
  session.send(6, Explore,
               Body()
                   .u64(secondsOfRestLeft(session.world, *session.role))
                   .u8(static_cast<uint8_t>(state.cave))
                   .zeros(1)
                   .u16(static_cast<uint16_t>(left.forSilver))
                   .u16(static_cast<uint16_t>(left.forIngots))
                   .u8(state.omens));
}

// Sends the heroes to a cave, and gives the player what they find there.
void explore(Session& session, Reader& request) {
  constexpr int64_t kMillisecondsPerMinute = 60 * 1000;
  constexpr int64_t kRest = 5 * kMillisecondsPerMinute, kLongestRest = 30 * kMillisecondsPerMinute;
  World& world = session.world;
  Role& role = *session.role;
  SkillState& state = role.state<SkillState>();
  const bool isForIngots = request.u8() != 0;
  const Row& cave = world.tables["SkillExplore"].at(static_cast<size_t>(state.cave));
  const ExplorationsLeft left = explorationsLeftToday(world, role);
  const bool isExplorationLeft = isForIngots ? left.forIngots > 0 : left.forSilver > 0;
  const Thing price =
      isForIngots ? ingots(ingotPrice(world, role, left.forIngots)) : silver(amountAt(cave, CaveColumn::Silver));

  // The heroes can go before the end of their rest, but not if they still need more than half an hour.
  const int64_t earliestStart = state.restedAt - kLongestRest;
  const bool canHeroesGo = world.hasPassed(earliestStart);

  Transaction transaction(session);
  transaction.require(canHeroesGo, Refusal::WaitNotOver)
      .require(isExplorationLeft, Refusal::DoneForToday)
      .addCost(price)
      .addReward(drawFoundThings(world.random, cave, isForIngots, state.omens));
  if (!transaction.commit()) return;

  if (isForIngots) {
    ++state.goldTrips;
  } else {
    ++state.silverTrips;
    const int64_t startOfRest = std::max(state.restedAt, world.now());  // the former rest must end first
    state.restedAt = startOfRest + kRest;
  }
  chooseNextCave(world.random, state, isForIngots);

  transaction.sendGainedThings();
  transaction.sendBalances();
  sendExplorationState(session);
  useBetterSkills(session, transaction.gains());
}

void fillPlayerRecord(const World& world, const Role& role, Record& record) {
  constexpr size_t kRestLeftOffset = 37, kCaveOffset = 45, kLeftForSilverOffset = 46, kLeftForIngotsOffset = 48;
  const ExplorationsLeft left = explorationsLeftToday(world, role);
  record.set<int64_t>(kRestLeftOffset, secondsOfRestLeft(world, role));
  record.set<uint8_t>(kCaveOffset, static_cast<uint8_t>(role.state<SkillState>().cave));
  record.set<uint16_t>(kLeftForSilverOffset, static_cast<uint16_t>(left.forSilver));
  record.set<uint16_t>(kLeftForIngotsOffset, static_cast<uint16_t>(left.forIngots));
}

void onDayStart(World&, Role& role) {
  SkillState& state = role.state<SkillState>();
  state.silverTrips = 0;
  state.goldTrips = 0;
}

const AddArea exploration({
    .requestHandlers = {{6, Explore, explore}},
    .fillPlayerRecord = fillPlayerRecord,
    .onDayStart = onDayStart,
});

}  // namespace
}  // namespace peer
