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

// A sweep of the remaining stages of a river dungeon: it collects their rewards without battles. This is the body of
// the two requests below. Each stage is a mission, and the missions of a dungeon have consecutive ids.
struct [[gnu::packed]] DungeonSweep {
  uint16_t dungeonNumber;  // from 1
  uint16_t firstMission;   // id of the mission
  uint16_t lastMission;

  // Returns the sweep of all stages that the player hasn't won in this run. If he has won all, it contains only the
  // last stage.
  static DungeonSweep of(const Data::EventDungeons& dungeons, size_t dungeon);
};
static_assert(sizeof(DungeonSweep) == 6);

// Asks the server whether the sweep is possible. The request context is the sweep itself. If the server agrees, the
// handler of the reply calls Send_NET_GS_TASK_SWEEP_END.
bool Send_NET_GS_TASK_SWEEP_START(const DungeonSweep& sweep);
// Requests the rewards of the sweep.
bool Send_NET_GS_TASK_SWEEP_END(const DungeonSweep& sweep);

// --- The dreamland (main ids 10 and 11)

// Raises one of the four powers by a level, for soul points. `power` is its index, from 0.
bool Send_NET_GS_TASK_DREAMLANDPOWER(uint8_t power);

// Requests the ranking of the best players.
bool Send_NET_GS_RANK_DREAM_DATA();
// Request context of the ranking. It marks the message that begins a new ranking: a long ranking arrives in several
// messages, but only the first one counts as the reply to the request.
struct DreamlandRanks {};

// Claims the reward for the player's best run.
bool Send_NET_GS_RANK_DREAM_AWARD();

// --- The heraldry exchange (main id 20): heraldry is the currency that world bosses pay

// Buys goods for heraldry. `goods` is the id of a row in the table HeraldryExchange, and `count` the number of
// purchases.
bool Send_NET_GS_Heraldry_Exchange(uint8_t goods, uint8_t count);
// Request context of the exchange.
struct RequestedHeraldryExchange {
  uint8_t goods;
  uint8_t count;
};

}  // namespace Halvorn::GameNet
