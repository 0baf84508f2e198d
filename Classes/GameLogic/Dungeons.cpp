#include "Classes/GameLogic/Dungeons.h"

#include <algorithm>
#include <iterator>

#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Player.h"

namespace Halvorn::Data {

const EventDungeons* EventDungeons::of(int pveKind) {
  static const EventDungeons river(PVE_RUSH_RIVER, 5, [](size_t dungeon) { return g_player.GetLDLHinfo(dungeon); });
  static const EventDungeons valley(PVE_VALLEY, 6, [](size_t dungeon) { return g_player.GetBHGinfo(dungeon); });
  return pveKind == PVE_RUSH_RIVER ? &river : pveKind == PVE_VALLEY ? &valley : nullptr;
}

const CHuoDongBaseDataList& EventDungeons::table() const {
  return kind_ == PVE_RUSH_RIVER ? tables().ldlhBaseDataList : tables().bhgBaseDataList;
}

const SHuoDongBaseData* EventDungeons::row(size_t dungeon) const {
  const SHuoDongBaseData* row = dungeon < count() ? table().GetHDBaseByID(static_cast<int32_t>(dungeon)) : nullptr;
  return row && row->id > 0 ? row : nullptr;
}

size_t EventDungeons::count() const { return static_cast<size_t>(table().size()); }

GameNet::SSCInstanceInfo* EventDungeons::record(size_t dungeon) const { return record_(dungeon); }

int EventDungeons::stages(size_t dungeon) const {
  const SHuoDongBaseData* known = row(dungeon);
  return known ? std::clamp(known->stageCount, 0, static_cast<int>(known->missions.size())) : 0;
}

int EventDungeons::progress(size_t dungeon) const {
  const GameNet::SSCInstanceInfo* run = record(dungeon);
  return run ? std::min<int>(run->progress, stages(dungeon)) : 0;
}

int EventDungeons::nextMission(size_t dungeon) const {
  const int last = stages(dungeon) - 1;
  return last < 0 ? 0 : row(dungeon)->missions[static_cast<size_t>(std::min(progress(dungeon), last))];
}

bool EventDungeons::wasStarted(size_t dungeon) const {
  const GameNet::SSCInstanceInfo* run = record(dungeon);
  return run && run->stages[0].clearedEver;
}
bool EventDungeons::wasPassed(size_t dungeon) const {
  const GameNet::SSCInstanceInfo* run = record(dungeon);
  const int last = stages(dungeon) - 1;
  return run && last >= 0 && run->stages[last].clearedEver;
}

int EventDungeons::resetPrice(size_t dungeon) const {
  const SHuoDongBaseData* known = row(dungeon);
  const GameNet::SSCInstanceInfo* run = record(dungeon);
  if (!known || !run) return 0;
  return known->resetPrices[std::min<size_t>(run->resets, known->resetPrices.size() - 1)];
}

int EventDungeons::resetsAllowed(int vipLevel) const {
  const auto* allowed = tables().resetTimes.GetSResetTimesByVIPLevel(vipLevel);
  return !allowed ? 0 : kind_ == PVE_RUSH_RIVER ? allowed->rushRiver : allowed->valley;
}
int EventDungeons::resetsLeft(size_t dungeon) const {
  const GameNet::SSCInstanceInfo* run = record(dungeon);
  return std::max(resetsAllowed(g_player.vipLevel) - (run ? run->resets : 0), 0);
}

void EventDungeons::win(size_t dungeon, uint16_t mission) const {
  GameNet::SSCInstanceInfo* run = record(dungeon);
  if (!run || run->progress >= stages(dungeon)) return;
  run->number = static_cast<uint16_t>(dungeon + 1);
  GameNet::_SInstanceStage& stage = run->stages[run->progress++];
  stage.missionId = mission;
  stage.cleared = stage.clearedEver = 1;
}

void EventDungeons::reset(size_t dungeon) const {
  GameNet::SSCInstanceInfo* run = record(dungeon);
  if (!run) return;
  for (GameNet::_SInstanceStage& stage : run->stages) {
    stage.cleared = stage.unread = 0;
  }
  run->progress = 0;
  ++run->resets;
}

// --- The dreamland

int DreamlandRun::won() { return g_player.dreamlandProgress & 0xFF; }
int DreamlandRun::ended() { return g_player.dreamlandProgress >> 8; }
void DreamlandRun::beginDay() { g_player.dreamlandProgress = static_cast<uint16_t>(won()); }
void DreamlandRun::win() {
  ++g_player.dreamlandProgress;
  g_player.dreamlandRankAward = 0;  // there may be something to claim again
}
void DreamlandRun::end() {
  g_player.dreamlandSoulPoints = 0;
  g_player.dreamlandPowerLevels = {};
  g_player.dreamlandProgress = static_cast<uint16_t>((ended() + 1) << 8);
}

}  // namespace Halvorn::Data
