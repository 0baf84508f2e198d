#include "peer/areas/UnwatchedBattles.h"

#include <algorithm>
#include <vector>

#include "peer/Columns.h"

namespace peer {
namespace {

// Returns how many of `battleCount` idle battles in a chapter the lineup wins. To save time, this is an estimate from a
// smaller number of simulated battles.
int64_t estimateWins(World& world, const Role& role, int chapter, int64_t battleCount) {
  constexpr int kSampleSize = 40;
  const std::vector<int> missions = missionsOf(world, chapter);
  if (missions.empty()) return 0;

  int sampleWins = 0;
  for (int i = 0; i < kSampleSize; ++i) {
    const int mission = world.random.oneOf(missions);
    const FoughtBattle battle = simulateFight(world, role, {Encounter::Story, chapter, mission}, world.random);
    if (battle.isWon()) ++sampleWins;
  }
  return (battleCount * sampleWins + kSampleSize / 2) / kSampleSize;  // rounded
}

// Sends the report itself, without the statistics of the chapter.
void sendReport(Session& session, const UnwatchedResults& results, int64_t seconds) {
  constexpr uint8_t kBattleReport = 8;
  const MissionRewards& rewards = results.rewards;
  const auto battleCount = static_cast<uint32_t>(results.statistics.fights);
  Body body;
  body.u32(rewards.experience).u32(rewards.silver).u32(static_cast<uint32_t>(seconds)).u32(battleCount);
  for (const auto& [found, sold] : rewards.equipmentTiers) {
    body.i16(static_cast<int16_t>(found)).i16(static_cast<int16_t>(sold));
  }
  session.send(8, kBattleReport, body.raw(chestList(rewards.chests)));
}

}  // namespace

UnwatchedResults fightUnwatched(Session& session, int chapter, int64_t battleCount, bool hasReport) {
  World& world = session.world;
  Role& role = *session.role;
  const std::vector<int> missions = missionsOf(world, chapter);
  const int64_t wins = estimateWins(world, role, chapter, battleCount);

  // Clients subtract the keys of opened chests when they receive the report. So without a report, chests stay closed.
  UnwatchedResults results{.statistics = {.fights = battleCount, .wins = wins}, .rewards = {.opensChests = hasReport}};
  for (int64_t i = 0; i < wins; ++i) {
    addMissionRewards(world, role, world.random.oneOf(missions), results.rewards);
  }
  grantRewards(world, role, results.rewards);
  addToStatistics(results.statistics, results.rewards);
  return results;
}

void sendBattleReport(Session& session, int chapter, const UnwatchedResults& results, int64_t seconds) {
  Role& role = *session.role;
  const int idleChapter = role.chapter;
  const auto realStatistics = role.chapters;

  // The report lacks the chapter and the number of victories. Clients take them from the last message about a chapter,
  // so such a message precedes the report. It must contain only the results of these battles. sendChapter() reads the
  // chapter and its statistics from the role, so the role has these values for a moment.
  role.chapter = chapter;
  role.chapters[chapter] = results.statistics;
  sendChapter(session);
  sendReport(session, results, seconds);

  // Clients show how a chapter's statistics have changed since the last message about the same chapter. So the real
  // statistics must follow at once. Otherwise, the next message would be compared with the results of these battles.
  role.chapters = realStatistics;
  sendChapter(session);

  // Clients continue the idle battles in the last chapter that they receive.
  role.chapter = idleChapter;
  sendChapter(session);
}

int64_t secondsPerBattle(const World& world, int chapter) {
  return std::max(world.tables["StoryBaseData"][chapter].number(StoryColumn::Interval), 1);
}

}  // namespace peer
