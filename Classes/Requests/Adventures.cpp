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

void reportSweep(const char* event, const DungeonSweep& sweep) {
  const auto* row = EventDungeons::of(Data::PVE_RUSH_RIVER)->row(sweep.dungeon - 1u);
  if (!row) return report(event);
  report(event, {{"info", formatText("%s %d-%d", row->name, +sweep.firstMission, +sweep.lastMission)}});
}

}  // namespace

DungeonSweep DungeonSweep::of(const EventDungeons& dungeons, size_t dungeon) {
  // The missions of a dungeon count on.
  const int first = dungeons.nextMission(dungeon), left = dungeons.stages(dungeon) - dungeons.progress(dungeon);
  return {.dungeon = static_cast<uint16_t>(dungeon + 1),
          .firstMission = static_cast<uint16_t>(first),
          .lastMission = static_cast<uint16_t>(first + std::max(left, 1) - 1)};
}

bool Send_NET_GS_ACTIVY_BATTLE_ENTER(const EventDungeons& dungeons, size_t dungeon) {
  const int mission = dungeons.nextMission(dungeon);
  const auto* row = tables().missionBaseDataList.GetMissionBaseByID(mission);
  if (row) analytics::mission(row->name, analytics::Mission::Begun);
  g_player.lastDrops.clear();
  return Request(8, dungeons.entrySubId(), 6)
      .U16(static_cast<uint16_t>(dungeon + 1))
      .U16(0)
      .U16(static_cast<uint16_t>(mission))
      .Send(Wait::SpinnerAfterSecond);
}

bool Send_NET_GS_ACTIVY_RESET(const EventDungeons& dungeons, size_t dungeon) {
  const auto* row = dungeons.row(dungeon);
  report("副本重置", {{"fubenName", row ? row->name : ""}});
  return Request(11, 1, 3)
      .U8(static_cast<uint8_t>(dungeons.kind()))
      .U16(static_cast<uint16_t>(dungeon + 1))
      .Send(Wait::SpinnerAfterSecond);
}

bool Send_NET_GS_TASK_SWEEP_START(const DungeonSweep& sweep) {
  g_player.lastDrops.clear();
  reportSweep("副本扫荡请求开始", sweep);
  return Request(11, 2, 6).Bytes(&sweep, sizeof sweep).Send(Wait::SpinnerAfterSecond, sweep);
}

bool Send_NET_GS_TASK_SWEEP_END(const DungeonSweep& sweep) {
  g_player.lastDrops.clear();
  reportSweep("副本扫荡请求结束", sweep);
  return Request(11, 3, 6).Bytes(&sweep, sizeof sweep).Send(Wait::SpinnerAfterSecond);
}

bool Send_NET_GS_TASK_DREAMLANDPOWER(uint8_t power) {
  return Request(11, 5, 1).U8(power).Send(Wait::SpinnerAfterSecond);
}

bool Send_NET_GS_RANK_DREAM_DATA() { return Request(10, 7).Send(Wait::SpinnerAfterSecond, DreamlandRanks{}); }
bool Send_NET_GS_RANK_DREAM_AWARD() { return Request(10, 8).Send(Wait::SpinnerAfterSecond); }

bool Send_NET_GS_Heraldry_Exchange(uint8_t goods, uint8_t count) {
  return Request(20, 2, 2).U8(goods).U8(count).Send(Wait::SpinnerAfterSecond, HeraldryExchange{goods, count});
}

}  // namespace Halvorn::GameNet
