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

int64_t secondsPerBattleAway(const World& world, int chapter) {
  return std::max(world.tables["StoryBaseData"][chapter].number(StoryColumn::IntervalAway), 1);
}

// Returns the experience that the heroes would get in 100 hours. `estimate` contains the results of 100 battles.
int64_t experienceIn100Hours(const World& world, int chapter, const BattleForecast& estimate) {
  constexpr int64_t kSecondsPerHour = 3600;
  return kSecondsPerHour * estimate.experience / secondsPerBattleAway(world, chapter);
}

// Returns the chapter in which the heroes fight while the player is away. From the chapter that he has chosen, the
// function goes down to the first one where they win often enough. Usually this is the chosen chapter itself. Among the
// chapters that it has tried, the function returns the one that brings the most experience.
int chapterWhileAway(const World& world, const Role& role) {
  int bestChapter = 1;
  int64_t mostExperience = 0;
  for (int chapter = role.chapter; chapter > 0; --chapter) {
    const BattleForecast estimate = forecastBattles(world, role, chapter);
    const int64_t experience = experienceIn100Hours(world, chapter, estimate);
    if (experience > mostExperience) {
      mostExperience = experience;
      bestChapter = chapter;
    }
    if (estimate.isGoodEnough()) break;
  }
  return bestChapter;
}

// Gives the player the rewards for the time since his last battle.
void rewardAbsence(Session& session) {
  constexpr int64_t kMinSecondsForReport = 3600;
  constexpr int64_t kMaxSeconds = 12 * 3600;
  World& world = session.world;
  Role& role = *session.role;
  const bool hasNeverFought = role.lastBattle == 0;
  if (hasNeverFought) return;

  // To choose a chapter, hundreds of battles are simulated. After a short interruption, this would be in vain: there
  // wasn't enough time for a battle, not even in the first chapter, where battles take the least time.
  const int64_t secondsAway = (world.now() - role.lastBattle) / 1000;
  if (secondsAway < secondsPerBattleAway(world, 1)) return;

  const int chapter = chapterWhileAway(world, role);
  const int64_t rewardedSeconds = std::min(secondsAway, kMaxSeconds);
  const int64_t battleCount = rewardedSeconds / secondsPerBattleAway(world, chapter);
  if (battleCount <= 0) return;

  // This time must not be rewarded again after the next login. But the next idle battle can begin at once.
  role.lastBattle = world.now() - 1000 * battleInterval(world, role.chapter);

  const bool hasReport = secondsAway >= kMinSecondsForReport;
  const UnwatchedResults results = fightUnwatched(session, chapter, battleCount, hasReport);
  sendGains(session, results.rewards.things);
  sendRewardEffects(session, results.rewards);
  if (!hasReport) return;

  // The results of an hour or more say enough about the heroes' present strength to replace the older statistics.
  role.chapters[chapter] = results.statistics;
  sendBattleReport(session, chapter, results, rewardedSeconds);
}

const AddArea timeAway({.onLogin = rewardAbsence});

}  // namespace
}  // namespace peer
