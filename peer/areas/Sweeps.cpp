// Quick battles, and sweeps of missions.
//
// *Quick battles* bring the player the rewards of 20 idle battles at once. They take place in the chapter of his idle
// battles, where he must have fought before. The first quick battles of a day are free, and the next ones cost ingots.
// His VIP level limits how often he can have them.
//
// In a *sweep*, the heroes fight the same mission several times while the player does something else. It costs stamina.
// Each battle takes three minutes, or no time at all from VIP level 6 on. The player gets the rewards when he ends the
// sweep. If he ends it early, he gets back the stamina for the unfinished battles. Each mission has a limit of swept
// battles per day.
#include <algorithm>
#include <map>
#include <vector>

#include "peer/Area.h"
#include "peer/Columns.h"
#include "peer/Transaction.h"
#include "peer/areas/UnwatchedBattles.h"

namespace peer {
namespace {

// Sub ids of main id 8.
enum SweepMessage : uint8_t { Start = 7, EndSweep = 8 };

constexpr int kSecondsPerSweptBattle = 180;
constexpr int kInstantSweepVipLevel = 6;

// The sweep that a role has begun.
struct MissionSweep {
  static constexpr const char* kName = "stageSweep";
  int mission = 0;  // 0 without a sweep
  int battles = 0;

  int64_t seconds = 0;  // duration of the sweep
  // Start of the sweep, in milliseconds since 1970. 0 means that the sweep starts with the next login. This is possible
  // if the option --prepare has given the role a sweep.
  int64_t since = 0;
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(MissionSweep, mission, battles, seconds, since)

  int64_t endTime() const { return since + 1000 * seconds; }
  uint32_t secondsLeft(const World& world) const {
    const bool hasBegun = since != 0;
    return hasBegun ? world.secondsUntil(endTime()) : static_cast<uint32_t>(seconds);
  }
};

// The number of battles in the sweeps that a role has begun today.
struct SweptToday {
  static constexpr const char* kName = "sweptToday";
  std::map<int, int> battles;  // keys are mission ids
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(SweptToday, battles)
};

// Confirms that a sweep or quick battles have begun. In both cases, clients read how often the player has had quick
// battles today.
void sendStarted(Session& session) {
  const uint32_t quickBattlesToday = session.role->quickBattles;
  session.send(8, Start, Body().u32(quickBattlesToday).zeros(4));
}

// --- Quick battles ---

// Columns of the table Fastbattlebuyvip: how often the player can have quick battles on a day, and how often for free.
// The table has a row for each VIP level, and the last row is also for all higher levels.
namespace QuickBattlesColumn {
enum : size_t { TimesPerDay = 1, FreeTimes = 2 };
}

// Columns of the table Fastbattlebuy, which has the prices of quick battles in ingots. The first row is for the first
// paid ones of a day, the second row for the second ones, and so on.
namespace QuickBattlePriceColumn {
enum : size_t { Price = 1 };
}

// Returns the price of the next quick battles in ingots. `timesToday` says how often the player has already had quick
// battles today, and `freeTimes` how often they are free on a day.
int quickBattlesPrice(const World& world, int timesToday, int freeTimes) {
  if (timesToday < freeTimes) return 0;

  // After the last row, the price stays the same.
  const Table& prices = world.tables["Fastbattlebuy"];
  const auto timesPaid = static_cast<size_t>(timesToday - freeTimes);
  return prices.at(std::min(timesPaid, prices.size() - 1)).number(QuickBattlePriceColumn::Price);
}

void fightQuickBattles(Session& session, int chapter) {
  constexpr int kBattles = 20;
  constexpr bool kHasReport = true;
  const World& world = session.world;
  Role& role = *session.role;
  const bool hasFoughtThere = role.chapters.contains(chapter);
  if (chapter != role.chapter || !hasFoughtThere) return session.refuse(Refusal::NotOpen);

  const Table& limits = world.tables["Fastbattlebuyvip"];
  const Row& limit = limits.at(std::min<size_t>(role.vip, limits.size() - 1));
  const int timesPerDay = limit.number(QuickBattlesColumn::TimesPerDay);
  const int freeTimes = limit.number(QuickBattlesColumn::FreeTimes);
  const int timesToday = static_cast<int>(role.quickBattles);
  const int price = quickBattlesPrice(world, timesToday, freeTimes);
  Transaction transaction(session);
  transaction.require(timesToday < timesPerDay, Refusal::DoneForToday).addCost(ingots(static_cast<uint32_t>(price)));
  if (!transaction.commit()) return;
  ++role.quickBattles;

  const UnwatchedResults results = fightUnwatched(session, chapter, kBattles, kHasReport);
  role.countAction(DailyAction::Battle, static_cast<int>(results.statistics.wins));
  sendStarted(session);
  sendGains(session, results.rewards.things);
  sendRewardEffects(session, results.rewards);
  sendBattleReport(session, chapter, results, kBattles * secondsPerBattle(world, chapter));
}

// --- The beginning of a sweep ---

// Returns the chapter to which a mission belongs, or 0 if it belongs to none.
int chapterOf(const World& world, int mission) {
  for (const Row& row : world.tables["StoryBaseData"]) {
    const int chapter = row.number(StoryColumn::Id);
    const std::vector<int> missions = missionsOf(world, chapter);
    if (std::ranges::find(missions, mission) != missions.end()) return chapter;
  }
  return 0;
}

// Returns whether the player has won any battle in a chapter. Before that, he can't sweep its missions.
bool hasWonIn(const Role& role, int chapter) {
  // Only victories open the next chapter. The statistics below don't contain victories over the boss.
  const bool isNextChapterOpen = chapter < role.highestChapter;
  if (isNextChapterOpen) return true;
  const auto statistics = role.chapters.find(chapter);
  return statistics != role.chapters.end() && statistics->second.wins > 0;
}

void startSweep(Session& session, int mission, int battles) {
  const World& world = session.world;
  Role& role = *session.role;
  const int chapter = chapterOf(world, mission);
  if (chapter == 0 || !hasWonIn(role, chapter)) return session.refuse(Refusal::NotOpen);

  const Row& missionRow = world.tables["MissionBaseData"][mission];
  const int battlesPerDay = missionRow.number(MissionColumn::DailyLimit);
  const auto staminaCost = static_cast<uint32_t>(battles * missionRow.number(MissionColumn::Cost));
  MissionSweep& sweep = role.state<MissionSweep>();
  int& battlesToday = role.state<SweptToday>().battles[mission];
  const bool isSweeping = sweep.mission != 0;
  if (isSweeping || role.stamina < staminaCost) return session.refuse(Refusal::NotPossible);
  if (battlesToday >= battlesPerDay) return session.refuse(Refusal::DoneForToday);
  if (battlesToday + battles > battlesPerDay) return session.refuse(Refusal::TooFewAttemptsLeft);

  battlesToday += battles;
  role.stamina -= staminaCost;
  const bool isInstant = role.vip >= kInstantSweepVipLevel;
  const int64_t seconds = isInstant ? 0 : battles * kSecondsPerSweptBattle;
  sweep = {.mission = mission, .battles = battles, .seconds = seconds, .since = world.now()};
  sendStarted(session);
}

// --- The end of a sweep ---

// Returns the number of battles that the sweep hasn't finished yet.
int unfinishedBattles(const World& world, const Role& role, const MissionSweep& sweep) {
  constexpr int64_t kMillisecondsPerBattle = 1000 * kSecondsPerSweptBattle;
  if (role.vip >= kInstantSweepVipLevel) return 0;

  // The battles take place one after another. The loop counts them backwards from the last one, until it reaches a
  // battle that has ended.
  int unfinished = 0;
  int64_t endOfBattle = sweep.endTime();
  while (unfinished < sweep.battles && !world.hasPassed(endOfBattle)) {
    ++unfinished;
    endOfBattle -= kMillisecondsPerBattle;
  }
  return unfinished;
}

// Returns the seconds that the sweep has taken until now, for the report.
int64_t secondsTaken(const World& world, const MissionSweep& sweep, int unfinished) {
  const bool isInstant = sweep.seconds == 0;
  if (isInstant) return 0;

  // If the player has reached the VIP level for instant sweeps since the start, all battles are finished at once. In
  // this case, the seconds that are left don't count.
  const int64_t secondsOfAllBattles = int64_t{sweep.battles} * kSecondsPerSweptBattle;
  if (unfinished == 0) return secondsOfAllBattles;
  return secondsOfAllBattles - sweep.secondsLeft(world);
}

// Gives the player the rewards for the finished battles of a sweep. Each of them takes as long as several idle battles,
// so it also brings the rewards of several victories.
UnwatchedResults rewardSweep(Session& session, int chapter, int mission, int battles) {
  World& world = session.world;
  Role& role = *session.role;
  const int64_t victoriesPerBattle = std::max<int64_t>(kSecondsPerSweptBattle / secondsPerBattle(world, chapter), 1);
  UnwatchedResults results{.statistics = {.fights = battles, .wins = battles}, .rewards = {.opensChests = true}};
  const int64_t victories = battles * victoriesPerBattle;
  for (int64_t i = 0; i < victories; ++i) {
    addMissionRewards(world, role, mission, results.rewards);
  }
  grantRewards(world, role, results.rewards);
  addToStatistics(results.statistics, results.rewards);
  return results;
}

// Gives back the stamina for the unfinished battles of a sweep, and subtracts them from the battles that count for the
// mission's daily limit.
void refundUnfinishedBattles(const World& world, Role& role, int mission, int unfinished) {
  const int staminaPerBattle = world.tables["MissionBaseData"][mission].number(MissionColumn::Cost);
  role.stamina += static_cast<uint32_t>(unfinished * staminaPerBattle);

  // If the sweep began yesterday, today's number doesn't include its battles, and must not become negative.
  int& battlesToday = role.state<SweptToday>().battles[mission];
  battlesToday = std::max(battlesToday - unfinished, 0);
}

void endSweep(Session& session, Reader&) {
  const World& world = session.world;
  Role& role = *session.role;
  const MissionSweep sweep = role.state<MissionSweep>();
  if (sweep.mission == 0) return session.refuse(Refusal::NotPossible);

  const int unfinished = unfinishedBattles(world, role, sweep);
  const int finished = sweep.battles - unfinished;
  const int64_t seconds = secondsTaken(world, sweep, unfinished);
  const int chapter = chapterOf(world, sweep.mission);
  const UnwatchedResults results = rewardSweep(session, chapter, sweep.mission, finished);
  role.countAction(DailyAction::Battle, finished);
  refundUnfinishedBattles(world, role, sweep.mission, unfinished);
  role.state<MissionSweep>() = {};

  sendGains(session, results.rewards.things);
  sendRewardEffects(session, results.rewards);
  sendBattleReport(session, chapter, results, seconds);
}

// --- Requests and events ---

// Handles a request for a sweep or for quick battles. A sweep is requested with a mission and a number of battles, and
// quick battles with a chapter and 0.
void startSweepOrQuickBattles(Session& session, Reader& request) {
  const int missionOrChapter = request.u16();
  const int battles = request.u16();
  const bool isSweep = battles != 0;
  if (isSweep) {
    startSweep(session, missionOrChapter, battles);
  } else {
    fightQuickBattles(session, missionOrChapter);
  }
}

void fillPlayerRecord(const World& world, const Role& role, Record& record) {
  constexpr size_t kSecondsLeftOffset = 163, kMissionOffset = 167, kBattlesOffset = 169;
  const MissionSweep& sweep = role.state<MissionSweep>();
  record.set<uint32_t>(kSecondsLeftOffset, sweep.secondsLeft(world));
  record.set<uint16_t>(kMissionOffset, static_cast<uint16_t>(sweep.mission));
  record.set<uint16_t>(kBattlesOffset, static_cast<uint16_t>(sweep.battles));
}

void onLogin(Session& session) {
  MissionSweep& sweep = session.role->state<MissionSweep>();
  const bool isWaitingForLogin = sweep.mission != 0 && sweep.since == 0;
  if (isWaitingForLogin) sweep.since = session.world.now();
}

void onDayStart(World&, Role& role) {
  role.quickBattles = 0;
  role.state<SweptToday>() = {};
}

const AddArea sweeps({
    .requestHandlers = {{8, Start, startSweepOrQuickBattles}, {8, EndSweep, endSweep}},
    .fillPlayerRecord = fillPlayerRecord,
    .onLogin = onLogin,
    .onDayStart = onDayStart,
});

}  // namespace
}  // namespace peer
