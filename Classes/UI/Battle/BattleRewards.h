#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "Classes/GameLogic/Player.h"
#include "Classes/UI/Battle/BattleLog.h"
#include "Classes/UI/Battle/FirstDaysBonus.h"  // for the many files that use rewards and bonuses

namespace Halvorn {

// --- Lines of the battle log

// These functions return the line about the experience or the silver of a battle. The line shows the amount without
// bonuses, followed by the bonuses of the lead hero and of the first days.
LogLine experienceLine(int experience);
LogLine silverLine(int silver);

// Returns the line about a drop, or an empty line if the drop is unknown.
LogLine dropLine(const GameNet::_t_SDropItemInfo& drop);

// Returns the line about a chest: its content, or the key that the player lacks. If `openedCount` chests had the same
// content, one line can stand for all of them. Returns an empty line for an unknown chest.
LogLine boxLine(const GameNet::_t_SOpenBoxInfo& chest, int openedCount = 1);

// Returns the colour of the name of a piece of equipment or an item. It shows the quality.
engine::Color equipColour(int quality);

// Shows the lines as tips if the player is in the adventure hub. There he doesn't see the battle log.
void showLogLinesAsTips(const std::vector<LogLine>& lines);

// --- The drops of a battle

// The drops of a battle. They arrive before its record, and become visible at its end.
struct BattleLoot {
  Data::PlayerNumbers::Drops drops;
  // Four stats and the number of open gem slots of each piece of equipment in `drops`.
  std::vector<std::array<uint32_t, 5>> equips;
};

// Chests of a battle.
using Chests = std::vector<GameNet::_t_SOpenBoxInfo>;

// Returns the drops that have arrived for the next battle, and removes them from the player's pending drops.
BattleLoot takePendingDrops();

// Adds the drops to the bag, and returns their lines for the battle log. The lines leave out what the lines about the
// chests already mention.
std::vector<LogLine> collect(const BattleLoot& loot, const Chests& chests = {});

// Returns how many items with this id the lines about the chests mention: as their content, or as closed chests.
uint32_t inChestLines(uint16_t itemId, const Chests& chests);

// Returns whether the drop is a heart method for which the player had no room. The server has converted it into
// experience.
bool isStoredMethod(const GameNet::_t_SDropItemInfo& drop);

// Returns the points that a duel of any kind brings.
constexpr int duelPointsOf(bool won) { return won ? 10 : 4; }

// --- Items that the server has used up

// Removes items from the bag. If the bag has fewer, the missing ones are among the drops of the current battle. They
// are subtracted when collect() adds these drops.
void useUp(uint16_t itemId, uint32_t count);

// Removes the key of an opened chest from the bag, and returns its table row. Returns null for a closed chest.
const SItemBaseData* useKey(const GameNet::_t_SOpenBoxInfo& chest);

}  // namespace Halvorn
