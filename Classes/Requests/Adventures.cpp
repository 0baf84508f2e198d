/*
 * Builds and sends the requests for event dungeons, the dreamland and the heraldry exchange.
 * Callers pass a dungeon as an index from 0, and the messages carry that index plus one. A sweep
 * takes two requests with the same body: DungeonSweep::of works out the range of missions, the
 * start request also keeps the struct as its context, and the end request sends it again. Entering
 * a dungeon battle and both sweep requests empty g_player.lastDrops before sending.
 */
#include "Classes/Requests/Adventures.h"

#include <algorithm>

#include "Classes/Core/Strings.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/Report.h"
#include "Classes/NetWork/Request.h"
#include "sdk/Analytics.h"

namespace Halvorn::GameNet {

using Data::EventDungeons;
using Data::g_player;

namespace {

enum RankingRequest : uint8_t { DreamlandRanking = 7, DreamlandReward = 8 };
// Sub-ids of main id 11. The dreamland's power upgrade belongs here, while its ranking and reward
// use main id 10.
enum DungeonRequest : uint8_t { ResetDungeon = 1, StartSweep = 2, EndSweep = 3, RaiseDreamlandPower = 5 };
enum HeraldryRequest : uint8_t { Exchange = 2 };

}  // namespace

// --- Event dungeons

bool Send_NET_GS_ACTIVY_BATTLE_ENTER(const EventDungeons& dungeons, size_t dungeon) {
  const int missionId = dungeons.nextMission(dungeon);
  const auto* mission = tables().missionBaseDataList.GetMissionBaseByID(missionId);
  // The table row serves only the analytics report, so a mission without a row is still requested.
  if (mission) analytics::reportMission(mission->name, analytics::Mission::Begun);

  g_player.lastDrops.clear();  // drops of an earlier battle
  return Request(8, dungeons.entrySubId(), 6)
      .U16(static_cast<uint16_t>(dungeon + 1))
      .U16(0)  // ignored by the test servers
      .U16(static_cast<uint16_t>(missionId))
      .Send(Wait::SpinnerAfterSecond);
}

bool Send_NET_GS_ACTIVY_RESET(const EventDungeons& dungeons, size_t dungeon) {
  const auto* row = dungeons.row(dungeon);
  report("副本重置", {{"fubenName", row ? row->name : ""}});
  return Request(11, ResetDungeon, 3)
      .U8(static_cast<uint8_t>(dungeons.kind()))
      .U16(static_cast<uint16_t>(dungeon + 1))
      .Send(Wait::SpinnerAfterSecond);
}

DungeonSweep DungeonSweep::of(const EventDungeons& dungeons, size_t dungeon) {
  // If no stage is left, nextMission() returns the last mission, and the sweep contains only this one.
  const int stagesLeft = dungeons.stages(dungeon) - dungeons.progress(dungeon);
  const int missionCount = std::max(stagesLeft, 1);
  const int firstMission = dungeons.nextMission(dungeon);
  // The range includes both ends, hence the -1. With 10 stages, a progress of 7 and 508 as the
  // next mission, 3 stages are left and the sweep covers 508 to 510. With a progress of 10, the
  // count is raised from 0 to 1, so the first and last mission are the same.
  const int lastMission = firstMission + missionCount - 1;
  return {.dungeonNumber = static_cast<uint16_t>(dungeon + 1),
          .firstMission = static_cast<uint16_t>(firstMission),
          .lastMission = static_cast<uint16_t>(lastMission)};
}

namespace {

// Reports a sweep to the analytics service, with the name of the dungeon if the tables have it.
void reportSweep(const char* event, const DungeonSweep& sweep) {
  // Turns the message's number back into a table index. The lookup always uses the rush river,
  // because only its dungeons have sweeps.
  const size_t dungeon = sweep.dungeonNumber - 1u;
  const auto* row = EventDungeons::of(Data::PVE_RUSH_RIVER)->row(dungeon);
  if (!row) return report(event);
  report(event, {{"info", formatText("%s %d-%d", row->name, sweep.firstMission, sweep.lastMission)}});
}

}  // namespace

bool Send_NET_GS_TASK_SWEEP_START(const DungeonSweep& sweep) {
  g_player.lastDrops.clear();  // drops of an earlier battle
  reportSweep("副本扫荡请求开始", sweep);
  // The packed struct goes out byte for byte, so its field order and sizes are the message format.
  return Request(11, StartSweep, 6).Bytes(&sweep, sizeof sweep).Send(Wait::SpinnerAfterSecond, sweep);
}

bool Send_NET_GS_TASK_SWEEP_END(const DungeonSweep& sweep) {
  g_player.lastDrops.clear();  // drops of an earlier battle
  reportSweep("副本扫荡请求结束", sweep);
  return Request(11, EndSweep, 6).Bytes(&sweep, sizeof sweep).Send(Wait::SpinnerAfterSecond);
}

// --- The dreamland

bool Send_NET_GS_TASK_DREAMLANDPOWER(uint8_t power) {
  return Request(11, RaiseDreamlandPower, 1).U8(power).Send(Wait::SpinnerAfterSecond);
}

bool Send_NET_GS_RANK_DREAM_DATA() {
  return Request(10, DreamlandRanking).Send(Wait::SpinnerAfterSecond, DreamlandRanks{});
}

bool Send_NET_GS_RANK_DREAM_AWARD() { return Request(10, DreamlandReward).Send(Wait::SpinnerAfterSecond); }

// --- The heraldry exchange

bool Send_NET_GS_Heraldry_Exchange(uint8_t goods, uint8_t count) {
  const RequestedHeraldryExchange context{.goods = goods, .count = count};
  return Request(20, Exchange, 2).U8(goods).U8(count).Send(Wait::SpinnerAfterSecond, context);
}

}  // namespace Halvorn::GameNet
