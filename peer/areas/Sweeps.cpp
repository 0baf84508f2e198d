// Quick battles, and sweeps of missions.
//
// Quick battles are 20 idle battles in the current chapter, whose rewards the player gets at once. The first purchases
// of a day are free, the next ones cost ingots. The VIP level limits their number.
//
// In a *sweep*, the heroes fight the same mission several times while the player does something else. It costs stamina.
// Each battle takes three minutes, or no time at all from VIP level 6 on. The player gets the rewards when he ends the
// sweep. If he ends it early, he gets back the stamina for the unfinished battles. Each mission has a limit of battles
// per day.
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
constexpr int kInstantSweepVip = 6;

// The sweep that a role has begun.
struct StageSweep {
  static constexpr const char* kName = "stageSweep";
  int mission = 0;  // 0 without a sweep
  int battles = 0;

  // The sweep takes this number of seconds from the moment `since` on, which is in milliseconds since 1970. In the file
  // of a role that was prepared by hand, `since` can be 0. Then the time begins with the next login.
  int64_t seconds = 0;
  int64_t since = 0;
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(StageSweep, mission, battles, seconds, since)

  int64_t endTime() const { return since + 1000 * seconds; }
  uint32_t secondsLeft(const World& world) const {
    return since != 0 ? world.secondsUntil(endTime()) : static_cast<uint32_t>(seconds);
  }
};

// The number of battles in the sweeps that a role has begun today.
struct SweptToday {
  static constexpr const char* kName = "sweptToday";
  std::map<int, int> battles;  // by mission
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(SweptToday, battles)
};

// --- Quick battles ---

// Fastbattlebuyvip, by VIP level
namespace QuickBattlesColumn {
enum : size_t { PurchasesPerDay = 1, FreePurchases = 2 };
}

// Fastbattlebuy, by number of the day's purchase that isn't free
namespace QuickBattlePriceColumn {
enum : size_t { Price = 1 };
}

// Returns the price in ingots after a number of earlier purchases that weren't free. After the last row, it stays the
// same.
int quickBattlesPrice(const World& world, size_t paidPurchases) {
  const Table& prices = world.tables["Fastbattlebuy"];
  return prices.at(std::min(paidPurchases, prices.size() - 1)).number(QuickBattlePriceColumn::Price);
}

void sendStarted(Session& session) { session.send(8, Start, Body().u32(session.role->quickBattles).zeros(4)); }

void fightQuickBattles(Session& session, int chapter) {
  constexpr int kBattles = 20;
  constexpr bool kHasReport = true;  // see fightUnwatched()
  const World& world = session.world;
  Role& role = *session.role;
  const bool hasFoughtThere = role.chapters.contains(chapter);
  if (chapter != role.chapter || !hasFoughtThere) return session.refuse(Refusal::NotOpen);

  const Table& limits = world.tables["Fastbattlebuyvip"];
  const Row& limit = limits.at(std::min<size_t>(role.vip, limits.size() - 1));
  const int purchases = static_cast<int>(role.quickBattles);
  const int paidPurchases = purchases - limit.number(QuickBattlesColumn::FreePurchases);
  const bool isFree = paidPurchases < 0;
  const int price = isFree ? 0 : quickBattlesPrice(world, static_cast<size_t>(paidPurchases));
  Transaction transaction(session);
  transaction.require(purchases < limit.number(QuickBattlesColumn::PurchasesPerDay), Refusal::DoneForToday)
      .addCost(ingots(static_cast<uint32_t>(price)));
  if (!transaction.commit()) return;
  ++role.quickBattles;

  const UnwatchedBattles battles = fightUnwatched(session, chapter, kBattles, kHasReport);
  role.countAction(DailyAction::Battle, static_cast<int>(battles.statistics.wins));
  sendStarted(session);
  sendGains(session, battles.rewards.things);
  report(session, battles.rewards);
  sendBattleReport(session, chapter, battles, kBattles * secondsPerBattle(world, chapter));
}

// --- Sweeps of missions ---

// Returns the chapter to which a mission belongs, or 0 if it belongs to none.
int chapterOf(const World& world, int mission) {
  for (const Row& row : world.tables["StoryBaseData"]) {
    const int chapter = row.number(StoryColumn::Id);
    const std::vector<int> missions = missionsOf(world, chapter);
    if (std::ranges::find(missions, mission) != missions.end()) return chapter;
  }
  return 0;
}

// Returns whether the player has won a battle in the chapter, or has passed it.
bool hasWonIn(const Role& role, int chapter) {
  if (chapter < role.highestChapter) return true;
  const auto statistics = role.chapters.find(chapter);
  return statistics != role.chapters.end() && statistics->second.wins > 0;
}

void startSweep(Session& session, int mission, int battles) {
  const World& world = session.world;
  Role& role = *session.role;
  const int chapter = chapterOf(world, mission);
  if (chapter == 0 || !hasWonIn(role, chapter)) return session.refuse(Refusal::NotOpen);

  const Row& row = world.tables["MissionBaseData"][mission];
  const int battlesPerDay = row.number(MissionColumn::DailyLimit);
  const auto stamina = static_cast<uint32_t>(battles * row.number(MissionColumn::Cost));
  StageSweep& sweep = role.state<StageSweep>();
  int& battlesToday = role.state<SweptToday>().battles[mission];
  const bool isSweeping = sweep.mission != 0;
  if (isSweeping || role.stamina < stamina) return session.refuse(Refusal::NotPossible);
  if (battlesToday >= battlesPerDay) return session.refuse(Refusal::DoneForToday);
  if (battlesToday + battles > battlesPerDay) return session.refuse(Refusal::TooFewLeft);

  battlesToday += battles;
  role.stamina -= stamina;
  const bool isInstant = role.vip >= kInstantSweepVip;
  const int64_t seconds = isInstant ? 0 : battles * kSecondsPerSweptBattle;
  sweep = {.mission = mission, .battles = battles, .seconds = seconds, .since = world.now()};
  sendStarted(session);
}

// Returns the number of battles for which the sweep still needs time.
int unfinishedBattles(const World& world, const Role& role, const StageSweep& sweep) {
  if (role.vip >= kInstantSweepVip) return 0;
  int unfinished = 0;
  while (unfinished < sweep.battles) {
    const int64_t timeForUnfinished = int64_t{1000} * kSecondsPerSweptBattle * unfinished;
    const bool areOthersFinished = world.hasPassed(sweep.endTime() - timeForUnfinished);
    if (areOthersFinished) break;
    ++unfinished;
  }
  return unfinished;
}

// Gives the player the rewards for the finished battles of a sweep. A battle of a sweep takes longer than an idle
// battle. So it brings as much as all the idle battles that are possible in this time.
UnwatchedBattles sweepMission(Session& session, int chapter, int mission, int64_t battles) {
  World& world = session.world;
  Role& role = *session.role;
  const int64_t winsPerBattle = std::max<int64_t>(kSecondsPerSweptBattle / secondsPerBattle(world, chapter), 1);
  UnwatchedBattles result{.statistics = {.fights = battles, .wins = battles}, .rewards = {.opensChests = true}};
  for (int64_t i = 0; i < battles * winsPerBattle; ++i) {
    win(world, role, mission, result.rewards);
  }
  pay(world, role, result.rewards);
  keep(result.statistics, result.rewards);
  return result;
}

void endSweep(Session& session, Reader&) {
  const World& world = session.world;
  Role& role = *session.role;
  const StageSweep sweep = role.state<StageSweep>();
  if (sweep.mission == 0) return session.refuse(Refusal::NotPossible);

  const int unfinished = unfinishedBattles(world, role, sweep);
  const int finished = sweep.battles - unfinished;
  const bool isInstant = sweep.seconds == 0;
  const int64_t secondsLeft = unfinished > 0 ? sweep.secondsLeft(world) : 0;
  const int64_t secondsPassed = isInstant ? 0 : int64_t{sweep.battles} * kSecondsPerSweptBattle - secondsLeft;

  const int chapter = chapterOf(world, sweep.mission);
  const UnwatchedBattles battles = sweepMission(session, chapter, sweep.mission, finished);
  role.countAction(DailyAction::Battle, finished);
  role.state<StageSweep>() = {};

  // Unfinished battles cost no stamina and don't count for the limit. If the sweep began yesterday, today's number
  // doesn't include them.
  const int staminaPerBattle = world.tables["MissionBaseData"][sweep.mission].number(MissionColumn::Cost);
  role.stamina += static_cast<uint32_t>(unfinished * staminaPerBattle);
  int& battlesToday = role.state<SweptToday>().battles[sweep.mission];
  battlesToday = std::max(battlesToday - unfinished, 0);

  sendGains(session, battles.rewards.things);
  report(session, battles.rewards);
  sendBattleReport(session, chapter, battles, secondsPassed);
}

// --- Requests and events ---

// Handles the request that starts a sweep or quick battles. Only the request for a sweep contains a number of battles.
void start(Session& session, Reader& request) {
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
  constexpr size_t kSecondsLeft = 163, kMission = 167, kBattles = 169;
  const StageSweep& sweep = role.state<StageSweep>();
  record.set<uint32_t>(kSecondsLeft, sweep.secondsLeft(world));
  record.set<uint16_t>(kMission, static_cast<uint16_t>(sweep.mission));
  record.set<uint16_t>(kBattles, static_cast<uint16_t>(sweep.battles));
}

void onLogin(Session& session) {
  StageSweep& sweep = session.role->state<StageSweep>();
  const bool isWaitingForLogin = sweep.mission != 0 && sweep.since == 0;
  if (isWaitingForLogin) sweep.since = session.world.now();
}

void onDayStart(World&, Role& role) {
  role.quickBattles = 0;
  role.state<SweptToday>() = {};
}

const AddArea sweeps({
    .requestHandlers = {{8, Start, start}, {8, EndSweep, endSweep}},
    .fillPlayerRecord = fillPlayerRecord,
    .onLogin = onLogin,
    .onDayStart = onDayStart,
});

}  // namespace
}  // namespace peer
