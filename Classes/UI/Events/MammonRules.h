#pragma once

#include <cstdint>

#include "Classes/Data/EventTables.h"

// Rules for the wealth god and his red packets, from the configuration tables and the player's VIP level.
namespace Halvorn {

// These functions return a level of the wealth god, or null if the table lacks it. The current level is also null until
// the server has sent the state of the god.
const _MammonsBase* findWealthGodLevel(int level);
const _MammonsBase* currentMammon();

// Returns the silver that the player gets for each tap on the god.
int64_t silverPerTap(int godLevel);

// Returns the ingots that it costs to end the god's cool-down at once. 0 if the player's VIP level makes this free.
int64_t coolDownPrice();

// Returns the type of the red packet that the god releases at this level. Returns null if the table lacks the type, or
// if `level` is null.
const _SRedPackData* findRedPacketType(const _MammonsBase* level);

// Returns the number of red packets that the player can open in a day.
int redPackAllowance(const _MammonsBase& level);

}  // namespace Halvorn
