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

// Returns the experience that the heroes would get in 100 hours. The forecast contains the experience from 100 battles.
// So the two factors of 100 cancel each other out.
int64_t experienceIn100Hours(const World& world, int chapter, const BattleForecast& forecast) {
  constexpr int64_t kSecondsPerHour = 3600;
  return kSecondsPerHour * forecast.experience / secondsPerBattleAway(world, chapter);
}

// Returns the chapter in which the heroes fight while the player is away.
//
// The function tries the chapter that the player has chosen, and then easier ones, until the heroes win often enough.
// Usually they do so in the chosen chapter itself. Of all chapters that were tried, the function returns the one that
// brings the most experience.
int chapterWhileAway(const World& world, const Role& role) {
  int bestChapter = 1;
  int64_t mostExperience = 0;
  for (int chapter = role.chapter; chapter > 0; --chapter) {
    const BattleForecast forecast = forecastBattles(world, role, chapter);
    const int64_t experience = experienceIn100Hours(world, chapter, forecast);
    if (experience > mostExperience) {
      mostExperience = experience;
      bestChapter = chapter;
    }
    if (forecast.isGoodEnough()) break;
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

  // After a short interruption, there wasn't enough time for a battle, not even in the first chapter, where battles
  // take the least time. This is checked first, because hundreds of battles are simulated to choose a chapter.
  constexpr int kFirstChapter = 1;
  const int64_t secondsAway = (world.now() - role.lastBattle) / 1000;
  if (secondsAway < secondsPerBattleAway(world, kFirstChapter)) return;

  const int chapter = chapterWhileAway(world, role);
  const int64_t rewardedSeconds = std::min(secondsAway, kMaxSeconds);
  const int64_t battleCount = rewardedSeconds / secondsPerBattleAway(world, chapter);
  if (battleCount <= 0) return;

  // The next login must not reward the same time again, so the last battle is now. Only the interval between two idle
  // battles is subtracted, so that the next one can begin at once.
  role.lastBattle = world.now() - 1000 * battleInterval(world, role.chapter);

  const bool hasReport = secondsAway >= kMinSecondsForReport;
  const UnwatchedResults results = fightUnwatched(session, chapter, battleCount, hasReport);
  sendGains(session, results.rewards.things);
  sendRewardEffects(session, results.rewards);
  if (!hasReport) return;

  // The results of an hour or more show the heroes' present strength well enough to replace the older statistics.
  role.chapters[chapter] = results.statistics;
  sendBattleReport(session, chapter, results, rewardedSeconds);
}

const AddArea timeAway({.onLogin = rewardAbsence});

}  // namespace
}  // namespace peer
