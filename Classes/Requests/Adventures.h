#pragma once

#include <cstddef>
#include <cstdint>

#include "Classes/GameLogic/Dungeons.h"

// The event dungeons, the dreamland, the noble houses and the heraldry exchange.
namespace Halvorn::GameNet {

// The stages of a dungeon that are still to be cleared in this run.
struct [[gnu::packed]] DungeonSweep {
  uint16_t dungeon;  // from 1
  uint16_t firstMission, lastMission;

  static DungeonSweep of(const Data::EventDungeons& dungeons, size_t dungeon);
};
static_assert(sizeof(DungeonSweep) == 6);

bool Send_NET_GS_ACTIVY_BATTLE_ENTER(const Data::EventDungeons& dungeons, size_t dungeon);  // against the next stage
bool Send_NET_GS_ACTIVY_RESET(const Data::EventDungeons& dungeons, size_t dungeon);
bool Send_NET_GS_TASK_SWEEP_START(const DungeonSweep& sweep);
bool Send_NET_GS_TASK_SWEEP_END(const DungeonSweep& sweep);

bool Send_NET_GS_TASK_DREAMLANDPOWER(uint8_t power);  // raises it by a level
bool Send_NET_GS_RANK_DREAM_DATA();
struct DreamlandRanks {};  // the first packet of them begins the list anew
bool Send_NET_GS_RANK_DREAM_AWARD();

bool Send_NET_GS_Heraldry_Exchange(uint8_t goods, uint8_t count);
struct HeraldryExchange {
  uint8_t goods, count;
};

}  // namespace Halvorn::GameNet
