/*
 * Combines the static tables of the event dungeons with the player's records, and keeps the
 * player's progress in the dreamland. An EventDungeons object stores no progress itself: it
 * selects a table by its kind and finds the record through a function pointer, so its const
 * methods can still change the player's data. `stages` limits the values from the table, and the
 * methods for progress and missions build on it. DreamlandRun packs two counters into one number
 * of the player.
 */
#include "Classes/GameLogic/Dungeons.h"

#include <algorithm>
#include <iterator>

#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Player.h"

namespace Halvorn::Data {

const EventDungeons* EventDungeons::of(int pveKind) {
  enum BattleRequest : uint8_t { FightRushRiver = 5, FightValley = 6 };
  const auto findRiverRecord = [](size_t dungeon) { return g_player.GetLDLHinfo(dungeon); };
  const auto findValleyRecord = [](size_t dungeon) { return g_player.GetBHGinfo(dungeon); };
  // Both objects are created at the first call and exist until the program ends, so callers may
  // keep the pointers. The lambdas capture nothing, which lets them convert to plain function
  // pointers.
  static const EventDungeons river(PVE_RUSH_RIVER, FightRushRiver, findRiverRecord);
  static const EventDungeons valley(PVE_VALLEY, FightValley, findValleyRecord);

  if (pveKind == PVE_RUSH_RIVER) return &river;
  if (pveKind == PVE_VALLEY) return &valley;
  return nullptr;
}

const CHuoDongBaseDataList& EventDungeons::table() const {
  return kind_ == PVE_RUSH_RIVER ? tables().ldlhBaseDataList : tables().bhgBaseDataList;
}

size_t EventDungeons::count() const { return static_cast<size_t>(table().size()); }

const SHuoDongBaseData* EventDungeons::row(size_t dungeon) const {
  if (dungeon >= count()) return nullptr;
  const SHuoDongBaseData* row = table().GetHDBaseByID(static_cast<int32_t>(dungeon));
  // A row inside the table can still be empty, which an id of 0 shows. Callers therefore have to
  // test for null even if the number is below `count`.
  return row && row->id > 0 ? row : nullptr;
}

GameNet::SSCInstanceInfo* EventDungeons::record(size_t dungeon) const { return findRecord_(dungeon); }

int EventDungeons::stages(size_t dungeon) const {
  const SHuoDongBaseData* dungeonRow = row(dungeon);
  if (!dungeonRow) return 0;
  // The limit keeps later indexes inside `missions`, even if the table states a higher number of
  // stages. A negative number counts as 0.
  return std::clamp(dungeonRow->stageCount, 0, static_cast<int>(dungeonRow->missions.size()));
}

int EventDungeons::progress(size_t dungeon) const {
  const GameNet::SSCInstanceInfo* playerRecord = record(dungeon);
  return playerRecord ? std::min<int>(playerRecord->progress, stages(dungeon)) : 0;
}

int EventDungeons::nextMission(size_t dungeon) const {
  const int lastStage = stages(dungeon) - 1;
  if (lastStage < 0) return 0;
  // With 5 stages and 2 victories this is index 2, the third stage. After 5 victories it stays at
  // index 4, the last stage.
  const int nextStage = std::min(progress(dungeon), lastStage);
  // `row` can't be null here, because `stages` has returned more than 0 for this dungeon.
  return row(dungeon)->missions[static_cast<size_t>(nextStage)];
}

bool EventDungeons::wasStarted(size_t dungeon) const {
  const GameNet::SSCInstanceInfo* playerRecord = record(dungeon);
  // Reads `clearedEver` instead of `progress`, because a reset sets the progress to 0 but keeps
  // this flag.
  return playerRecord && playerRecord->stages[0].clearedEver;
}

bool EventDungeons::wasPassed(size_t dungeon) const {
  const GameNet::SSCInstanceInfo* playerRecord = record(dungeon);
  const int lastStage = stages(dungeon) - 1;
  return playerRecord && lastStage >= 0 && playerRecord->stages[lastStage].clearedEver;
}

int EventDungeons::resetPrice(size_t dungeon) const {
  const SHuoDongBaseData* dungeonRow = row(dungeon);
  const GameNet::SSCInstanceInfo* playerRecord = record(dungeon);
  if (!dungeonRow || !playerRecord) return 0;

  // The last price applies to all further resets.
  const size_t lastPrice = dungeonRow->resetPrices.size() - 1;
  // The number of past resets is the index of the next price. With three prices, the first reset
  // costs the price at index 0, and the third and all later ones the price at index 2.
  return dungeonRow->resetPrices[std::min<size_t>(playerRecord->resets, lastPrice)];
}

int EventDungeons::resetsAllowed(int vipLevel) const {
  const auto* allowed = tables().resetTimes.GetSResetTimesByVIPLevel(vipLevel);
  if (!allowed) return 0;
  return kind_ == PVE_RUSH_RIVER ? allowed->rushRiver : allowed->valley;
}

int EventDungeons::resetsLeft(size_t dungeon) const {
  const GameNet::SSCInstanceInfo* playerRecord = record(dungeon);
  const int resets = playerRecord ? playerRecord->resets : 0;
  // The allowance can be lower than the number of resets already made, for example 0 for an
  // unknown VIP level. The result is then 0 and not negative.
  return std::max(resetsAllowed(g_player.vipLevel) - resets, 0);
}

void EventDungeons::win(size_t dungeon, uint16_t missionId) const {
  GameNet::SSCInstanceInfo* playerRecord = record(dungeon);
  // The progress is the index of the stage to be won, so it must be below the number of stages.
  // Further victories after the last stage change nothing.
  if (!playerRecord || playerRecord->progress >= stages(dungeon)) return;

  playerRecord->number = static_cast<uint16_t>(dungeon + 1);  // still 0 if the server hasn't sent this record
  GameNet::_SInstanceStage& stage = playerRecord->stages[playerRecord->progress];
  stage.missionId = missionId;
  stage.cleared = 1;
  stage.clearedEver = 1;
  ++playerRecord->progress;
}

void EventDungeons::reset(size_t dungeon) const {
  GameNet::SSCInstanceInfo* playerRecord = record(dungeon);
  if (!playerRecord) return;

  // Each stage only keeps its mission, and whether it was ever won.
  for (GameNet::_SInstanceStage& stage : playerRecord->stages) {
    stage = {.missionId = stage.missionId, .clearedEver = stage.clearedEver, .cleared = 0, .unread = 0};
  }
  playerRecord->progress = 0;
  ++playerRecord->resets;
}

// --- The dreamland ---

// The low byte of `dreamlandProgress` is the number of stages won in this run, the high byte the number of ended runs.

int DreamlandRun::stagesWon() { return g_player.dreamlandProgress & 0xFF; }
// A value of 0x0107 means 7 stages won in this run and 1 ended run.
int DreamlandRun::runsEnded() { return g_player.dreamlandProgress >> 8; }

void DreamlandRun::win() {
  // This leaves the high byte alone as long as the low byte is below 255. A full run has only 100
  // stages.
  ++g_player.dreamlandProgress;  // the low byte counts the stages

  // The ranking may have a new reward for the player.
  g_player.isDreamlandRewardClaimed = 0;
}

void DreamlandRun::end() {
  const int endedRuns = DreamlandRun::runsEnded() + 1;
  g_player.dreamlandSoulPoints = 0;
  g_player.dreamlandPowerLevels = {};
  // The shift leaves the low byte at 0, so the next run starts without victories. Ending a run at
  // 0x0107 gives 0x0200.
  g_player.dreamlandProgress = static_cast<uint16_t>(endedRuns << 8);
}

// Keeping just the low byte drops the ended runs: 0x0107 becomes 0x0007.
void DreamlandRun::beginDay() { g_player.dreamlandProgress = static_cast<uint16_t>(DreamlandRun::stagesWon()); }

}  // namespace Halvorn::Data
