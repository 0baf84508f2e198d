#pragma once

#include "Classes/NetWork/Request.h"

// Requests about the world boss, which all players of a server attack together (main id 19). The request for an attack
// is in Battle.h. All functions return whether the request was sent; see Request::Send.
namespace Halvorn::GameNet {

// Requests the state of the boss. Sends nothing, and returns false, until the server has sent this state for the first
// time by itself.
bool Send_NET_GS_Boss_Open_Status();

// Requests the ranking of the players by their damage to the boss.
bool requestBossRanking(Wait wait = Wait::None);

// Asks the server to attack the boss automatically for the player, or to stop doing so.
bool requestAutomaticBossAttacks(bool isOn);

}  // namespace Halvorn::GameNet
