#pragma once

#include <cstdint>

#include "Classes/Data/EventTables.h"

// Rules for the wealth god and his red packets, from the configuration tables and the player's VIP level.
namespace Halvorn {

// Returns the table row of a level of the wealth god, or null if the table lacks the level.
const _MammonsBase* findWealthGodLevel(int level);

// Returns the table row of the level that the player's wealth god has. Returns null until the server has sent it.
const _MammonsBase* findCurrentWealthGodLevel();

// Returns the silver that the player gets for each tap on the god.
int64_t silverPerTap(int godLevel);

// Returns the price in ingots for ending the god's current cool-down at once. The first cool-downs of a day can be
// free: their number depends on the player's VIP level.
int64_t coolDownPrice();

// Returns the type of the red packet that the god releases at this level. Returns null if the table lacks the type, or
// if `level` is null.
const _SRedPackData* findRedPacketType(const _MammonsBase* level);

// Returns the number of red packets that the player can open in a day.
int allowedRedPackets(const _MammonsBase& level);

}  // namespace Halvorn
