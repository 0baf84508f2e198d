#pragma once

#include <cstddef>
#include <cstdint>

#include "Classes/GameLogic/Dungeons.h"

// Requests about the event dungeons, the dreamland and the heraldry exchange. All functions return whether the request
// was sent; see Request::Send.
//
// Some structs below are request contexts: values that the client keeps with a request, because the reply doesn't
// repeat them.
namespace Halvorn::GameNet {

// --- Event dungeons: the chains of battles of the rush river and of the valley (main ids 8 and 11)
//
// `dungeon` is the index of a dungeon, from 0. In messages, the dungeons are numbered from 1.

// Starts the battle of the next stage.
bool Send_NET_GS_ACTIVY_BATTLE_ENTER(const Data::EventDungeons& dungeons, size_t dungeon);
// Pays for a new run of the dungeon.
bool Send_NET_GS_ACTIVY_RESET(const Data::EventDungeons& dungeons, size_t dungeon);

// The sweep of a rush river dungeon's remaining stages, which gives the player their rewards without battles. Each
// stage is a mission, and the missions of a dungeon have consecutive ids. This struct is also the body of the requests
// that begin and end a sweep.
struct [[gnu::packed]] DungeonSweep {
  uint16_t dungeonNumber;  // from 1
  uint16_t firstMission;   // id of the first swept mission
  uint16_t lastMission;    // id of the last one

  // Returns the sweep of all stages that the player hasn't won in this run. If he has won all stages, the sweep
  // contains the last one, because it can't be empty.
  static DungeonSweep of(const Data::EventDungeons& dungeons, size_t dungeon);
};
static_assert(sizeof(DungeonSweep) == 6);

// Asks the server whether this sweep is possible. If it is, the handler of the reply calls Send_NET_GS_TASK_SWEEP_END.
// The request context is the DungeonSweep.
bool Send_NET_GS_TASK_SWEEP_START(const DungeonSweep& sweep);
// Ends the sweep of a dungeon, and requests its rewards.
bool Send_NET_GS_TASK_SWEEP_END(const DungeonSweep& sweep);

// --- The dreamland (main ids 10 and 11)

// Raises one of the player's four powers in the dreamland by a level, for soul points. `power` is its index, from 0.
bool Send_NET_GS_TASK_DREAMLANDPOWER(uint8_t power);

// Requests the ranking of the best players in the dreamland.
bool Send_NET_GS_RANK_DREAM_DATA();
// Request context of Send_NET_GS_RANK_DREAM_DATA. A long ranking arrives in several messages, and only the first one
// counts as the reply. By this context, the handler recognises the first message, and discards the former ranking.
struct DreamlandRanks {};

// Claims the reward for the player's best run in the dreamland.
bool Send_NET_GS_RANK_DREAM_AWARD();

// --- The heraldry exchange (main id 20): heraldry is the currency that world bosses pay

// Buys things for heraldry. `goods` is their row id in the table HeraldryExchange, and `count` the number of purchases.
bool Send_NET_GS_Heraldry_Exchange(uint8_t goods, uint8_t count);
// Request context of Send_NET_GS_Heraldry_Exchange.
struct RequestedHeraldryExchange {
  uint8_t goods;  // row id in HeraldryExchange
  uint8_t count;  // number of purchases
};

}  // namespace Halvorn::GameNet
