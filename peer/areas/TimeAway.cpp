// Idle battles while the player is away.
//
// The heroes go on fighting for up to twelve hours, but their battles take longer than in the player's presence. He
// gets the rewards with his next login, and a report if he was away for an hour or more. The battles take place in the
// chapter that he has chosen. If this chapter is too hard for his heroes, they fight in an easier one.
#include <algorithm>

#include "peer/Area.h"
#include "peer/Columns.h"
#include "peer/areas/UnwatchedBattles.h"

namespace peer {
namespace {

// Returns the seconds that a battle in a chapter takes while the player is away.
int64_t secondsPerBattleAway(const World& world, int chapter) {
  return std::max(world.tables["StoryBaseData"][chapter].number(StoryColumn::IntervalAway), 1);
}

// Returns how fast the heroes would gain experience in a chapter, so that chapters can be compared. The unit is the
// experience in 100 hours, because the forecast is for 100 battles.
int64_t experienceRate(const World& world, int chapter, const BattleForecast& forecast) {
  constexpr int64_t kSecondsPerHour = 3600;
  return kSecondsPerHour * forecast.experience / secondsPerBattleAway(world, chapter);
}

// Returns the chapter in which the heroes fight while the player is away.
//
// Usually, this is the chapter that the player has chosen. If the heroes lose too often there, the function also tries
// easier chapters, until one isn't too hard. Of all these chapters, it returns the one that brings the most experience.
int chapterWhileAway(const World& world, const Role& role) {
  int bestChapter = 1;
  int64_t bestRate = 0;
  for (int chapter = role.chapter; chapter > 0; --chapter) {
    const BattleForecast forecast = forecastBattles(world, role, chapter);
    const int64_t rate = experienceRate(world, chapter, forecast);
    if (rate > bestRate) {
      bestRate = rate;
      bestChapter = chapter;
    }
    if (forecast.isGoodEnough()) break;
  }
  return bestChapter;
}

// Lets the heroes fight in a chapter for the time of the player's absence. Gives him the rewards, and a report if the
// absence was long.
void fightWhileAway(Session& session, int chapter, int64_t seconds) {
  constexpr int64_t kMinSecondsForReport = 3600;
  World& world = session.world;
  Role& role = *session.role;
  const int64_t battleCount = seconds / secondsPerBattleAway(world, chapter);
  if (battleCount <= 0) return;

  // Puts the last battle one interval into the past. So the next login doesn't reward this absence again, and the next
  // idle battle can begin at once.
  role.lastBattle = world.now() - 1000 * battleInterval(world, role.chapter);

  const bool hasReport = seconds >= kMinSecondsForReport;
  const UnwatchedResults results = fightUnwatched(session, chapter, battleCount, hasReport);
  sendGains(session, results.rewards.things);
  sendRewardEffects(session, results.rewards);
  if (!hasReport) return;

  // The results of an hour or more show the heroes' present strength well enough to replace the older statistics.
  role.chapters[chapter] = results.statistics;
  sendBattleReport(session, chapter, results, seconds);
}

// After a login, gives the player the rewards for the time since his last battle, up to twelve hours.
void rewardAbsence(Session& session) {
  constexpr int64_t kMaxSeconds = 12 * 3600;
  const World& world = session.world;
  const Role& role = *session.role;
  const bool hasNeverFought = role.lastBattle == 0;
  if (hasNeverFought) return;

  // Choosing a chapter is slow, because hundreds of battles are simulated for it. So a short absence ends here: there
  // was no time for a battle, not even in the first chapter, where battles take the least time.
  constexpr int kFirstChapter = 1;
  const int64_t secondsAway = (world.now() - role.lastBattle) / 1000;
  if (secondsAway < secondsPerBattleAway(world, kFirstChapter)) return;

  const int chapter = chapterWhileAway(world, role);
  fightWhileAway(session, chapter, std::min(secondsAway, kMaxSeconds));
}

const AddArea timeAway({.onLogin = rewardAbsence});

}  // namespace
}  // namespace peer
