#include "peer/areas/UnwatchedBattles.h"

#include <algorithm>
#include <vector>

#include "peer/Columns.h"

namespace peer {
namespace {

// Estimates how many of the idle battles the lineup wins. To save time, only a sample of them is simulated.
int64_t estimateWins(World& world, const Role& role, int chapter, int64_t battles) {
  constexpr int kSampleSize = 40;
  const std::vector<int> missions = missionsOf(world, chapter);
  if (missions.empty()) return 0;

  int sampleWins = 0;
  for (int i = 0; i < kSampleSize; ++i) {
    const int mission = world.random.oneOf(missions);
    const Duel battle = simulateFight(world, role, {Encounter::Story, chapter, mission}, world.random);
    if (battle.isWon()) ++sampleWins;
  }
  return (battles * sampleWins + kSampleSize / 2) / kSampleSize;  // rounded
}

}  // namespace

UnwatchedBattles fightUnwatched(Session& session, int chapter, int64_t battles, bool hasReport) {
  World& world = session.world;
  Role& role = *session.role;
  const std::vector<int> missions = missionsOf(world, chapter);
  const int64_t wins = estimateWins(world, role, chapter, battles);

  UnwatchedBattles result{.statistics = {.fights = battles, .wins = wins}, .rewards = {.opensChests = hasReport}};
  for (int64_t i = 0; i < wins; ++i) {
    win(world, role, world.random.oneOf(missions), result.rewards);
  }
  pay(world, role, result.rewards);
  keep(result.statistics, result.rewards);
  return result;
}

// The report itself contains neither the chapter nor the number of victories. Clients take both from the last chapter
// that they have received. So the function first sends the chapter with the statistics of these battles alone.
void sendBattleReport(Session& session, int chapter, const UnwatchedBattles& battles, int64_t seconds) {
  constexpr uint8_t kBattleReport = 8;
  Role& role = *session.role;
  const int realChapter = role.chapter;
  const auto realStatistics = role.chapters;
  role.chapter = chapter;
  role.chapters[chapter] = battles.statistics;
  sendChapter(session);

  const MissionRewards& rewards = battles.rewards;
  Body body;
  body.u32(rewards.experience).u32(rewards.silver);
  body.u32(static_cast<uint32_t>(seconds)).u32(static_cast<uint32_t>(battles.statistics.fights));
  for (const auto& [found, sold] : rewards.equipment) {
    body.i16(static_cast<int16_t>(found)).i16(static_cast<int16_t>(sold));
  }
  session.send(8, kBattleReport, body.raw(chestList(rewards.chests)));

  // Now the client gets the real statistics of this chapter, and then the chapter of the idle battles. Often both are
  // the same chapter. It is sent twice nevertheless, because clients show how the statistics have changed since the
  // message before, and this message must not be the one with the false statistics.
  role.chapters = realStatistics;
  sendChapter(session);
  role.chapter = realChapter;
  sendChapter(session);
}

int64_t secondsPerBattle(const World& world, int chapter) {
  return std::max(world.tables["StoryBaseData"][chapter].number(StoryColumn::Interval), 1);
}

}  // namespace peer
