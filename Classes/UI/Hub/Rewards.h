#pragma once

#include <cstdint>

#include "Classes/GameLogic/ClientState.h"

// What the player could claim, counted for the hub's markers and the welfare centre.
namespace Halvorn {

// The gifts of the first seven days: days reached, and those whose gift is claimed (bit 0 for the first day).
inline uint8_t g_crazyDays = 0, g_crazyRewardFlag = 0;
inline uint8_t cMainLineRewardLen = 0;
inline const Data::StartValues g_rewardStart(g_crazyDays, g_crazyRewardFlag, cMainLineRewardLen);

// Picks the main-line tasks that the player is offered, the next of each kind, into the first `cMainLineRewardLen`
// places of g_MainLineRewardID: those whose reward can be claimed first. Tells how many these are.
int updateMainLineRewardNum();

// Whether the gift button should say that something can be claimed.
bool hasGifts();

}  // namespace Halvorn
