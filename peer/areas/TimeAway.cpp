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

// Returns the chapter in which the heroes fight. From the chosen chapter down, the function looks for the first one
// where they win often enough. Of all chapters down to this one, it returns the one that brings the most experience.
int chapterOfAbsence(const World& world, const Role& role) {
  constexpr int64_t kSecondsPerHour = 3600;
  int bestChapter = 1;
  int64_t mostExperiencePerHour = 0;
  for (int chapter = role.chapter; chapter > 0; --chapter) {
    const Prospect estimate = prospect(world, role, chapter);
    const int64_t experiencePerHour = kSecondsPerHour * estimate.experience / secondsPerBattleAway(world, chapter);
    if (experiencePerHour > mostExperiencePerHour) {
      mostExperiencePerHour = experiencePerHour;
      bestChapter = chapter;
    }
    if (estimate.isBearable()) break;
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

  // After a short interruption, there can't have been a battle, not even in the first chapter, where they take the
  // least time. So the function needn't simulate hundreds of battles to choose a chapter.
  const int64_t secondsAway = (world.now() - role.lastBattle) / 1000;
  if (secondsAway < secondsPerBattleAway(world, 1)) return;

  const int chapter = chapterOfAbsence(world, role);
  const int64_t seconds = std::min(secondsAway, kMaxSeconds);
  const int64_t battleCount = seconds / secondsPerBattleAway(world, chapter);
  if (battleCount <= 0) return;

  // The next idle battle can begin at once.
  role.lastBattle = world.now() - 1000 * battleInterval(world, role.chapter);

  const bool hasReport = secondsAway >= kMinSecondsForReport;
  const UnwatchedBattles battles = fightUnwatched(session, chapter, battleCount, hasReport);
  sendGains(session, battles.rewards.things);
  report(session, battles.rewards);
  if (!hasReport) return;

  // These battles say more about the heroes' present strength than the older ones, whose statistics they replace.
  role.chapters[chapter] = battles.statistics;
  sendBattleReport(session, chapter, battles, seconds);
}

const AddArea timeAway({.onLogin = rewardAbsence});

}  // namespace
}  // namespace peer
