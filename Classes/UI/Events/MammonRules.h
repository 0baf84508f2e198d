#pragma once

#include <cstdint>

#include "Classes/Data/EventTables.h"

// Rules for the wealth god, a figure that the player taps for silver, and for the red packets that the god releases. A
// red packet is a gift for several players, each of whom takes a share. The rules depend on the configuration tables
// and on the player's VIP level.
namespace Halvorn {

// Returns the table row of a level of the wealth god, or null if the table lacks the level.
const _MammonsBase* findWealthGodLevel(int level);

// Returns the table row of the level that the player's wealth god has. Returns null until the server has sent it.
const _MammonsBase* findCurrentWealthGodLevel();

// Returns the silver that the player gets for each tap on the god.
int64_t silverPerTap(int godLevel);

// Returns the price in ingots for ending the current cool-down at once. The player taps the god in *runs* of a few
// seconds, and must wait for a cool-down after each run. With a high VIP level, he can end the first cool-downs of each
// day for free.
int64_t coolDownPrice();

// Returns the type of the red packet that a god of this level releases. Returns null if the table lacks the type, or if
// `level` is null.
const _SRedPackData* findRedPacketType(const _MammonsBase* level);

// Returns how many red packets the player can open each day while his god has this level.
int allowedRedPackets(const _MammonsBase& level);

}  // namespace Halvorn
