#include "Classes/UI/Campaign/MissionSweep.h"

#include <algorithm>

#include "Classes/Core/Sums.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Player.h"

namespace Halvorn {

using Data::g_player;

// Minutes that each battle of a sweep takes, except at high VIP levels (see minutesPerSweepBattle).
constexpr int kUsualMinutes = 3;

int sweepBattlesLeft(const SMissionBaseData& mission) {
  const auto swept = g_player.sweptToday.find(static_cast<uint16_t>(mission.id));
  const int battlesToday = swept == g_player.sweptToday.end() ? 0 : swept->second;
  return mission.dailyLimit - battlesToday;
}

int minutesPerSweepBattle() {
  constexpr int kInstantSweepVipLevel = 6;
  return g_player.vipLevel < kInstantSweepVipLevel ? kUsualMinutes : 0;
}

int victoriesPerSweepBattle(int missionId) {
  constexpr int kSecondsPerSweepBattle = 60 * kUsualMinutes;
  for (const SChapterBaseData& chapter : tables().chapterBaseDataList.rows()) {
    const bool hasMission = std::ranges::find(chapter.missions, missionId) != chapter.missions.end();
    if (!hasMission) continue;
    const int secondsPerIdleBattle = std::max(chapter.interval, 1);
    return std::max(kSecondsPerSweepBattle / secondsPerIdleBattle, 1);
  }
  return 1;
}

bool isSweepRunning() { return g_player.missionSweep.missionId != 0; }

uint32_t sweepSecondsLeft() {
  // If the player reaches the VIP level for instant sweeps during a sweep, its remaining battles are finished at once.
  const bool takesTime = minutesPerSweepBattle() > 0;
  return takesTime ? g_player.missionSweep.secondsLeft : 0;
}

int finishedSweepBattles() {
  const int battles = g_player.missionSweep.battles;
  const auto secondsLeft = static_cast<int>(sweepSecondsLeft());
  if (secondsLeft == 0) return battles;

  const int secondsPerBattle = 60 * minutesPerSweepBattle();
  const int unfinishedBattles = (secondsLeft + secondsPerBattle - 1) / secondsPerBattle;  // rounded up
  return std::clamp(battles - unfinishedBattles, 0, battles);
}

void beginSweep(const GameNet::BegunSweep& sweep) {
  const auto* mission = tables().missionBaseDataList.GetMissionBaseByID(sweep.mission);
  if (mission) addClamped(g_player.stamina, -int64_t{sweep.battles} * mission->cost);
  g_player.sweptToday[sweep.mission] += sweep.battles;

  const int seconds = sweep.battles * minutesPerSweepBattle() * 60;
  g_player.missionSweep = {
      .missionId = sweep.mission, .battles = sweep.battles, .secondsLeft = static_cast<uint32_t>(seconds)};
}

void endSweep(const GameNet::EndedSweep& sweep, int finishedBattles) {
  const int unfinishedBattles = std::max(sweep.battles - finishedBattles, 0);
  const auto* mission = tables().missionBaseDataList.GetMissionBaseByID(sweep.mission);
  if (mission) addClamped(g_player.stamina, int64_t{unfinishedBattles} * mission->cost);

  // If the sweep has begun before midnight, its battles don't count for today. Without the lower limit, the number of
  // today's battles would become negative.
  int& battlesToday = g_player.sweptToday[sweep.mission];
  battlesToday = std::max(battlesToday - unfinishedBattles, 0);
  g_player.missionSweep = {};
}

}  // namespace Halvorn
