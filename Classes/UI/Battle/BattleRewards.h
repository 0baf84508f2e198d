#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "Classes/GameLogic/Player.h"
#include "Classes/UI/Battle/BattleLog.h"
#include "Classes/UI/Battle/FirstDaysBonus.h"  // many files use both headers

namespace Halvorn {

// --- Lines of the battle log ---

// These functions return the line about the experience or the silver that a battle brings. `experience` and `silver`
// are the amounts without bonuses. The line also shows the bonuses of the lead hero and of the first days.
LogLine experienceLine(int experience);
LogLine silverLine(int silver);

// Returns the line about a drop, or an empty line if the configuration lacks the drop.
LogLine dropLine(const GameNet::_t_SDropItemInfo& drop);

// Returns the line about an opened chest and its content, or about a closed chest and the key that it needs. If several
// chests had the same content, one line can stand for all of them: `openedCount` is their number. Returns an empty line
// if the configuration lacks the chest.
LogLine chestLine(const GameNet::_t_SOpenBoxInfo& chest, int openedCount = 1);

// Returns the colour for the name of an item or a piece of equipment of this quality.
engine::Color equipColour(int quality);

// Shows the lines as tips if the player is in the adventure hub, where he doesn't see the battle log.
void showTipsInAdventureHub(const std::vector<LogLine>& lines);

// --- The drops of a battle ---

// The drops of a battle. They arrive before its record, but the client shows them only at its end.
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
std::vector<LogLine> addLootToBag(const BattleLoot& loot, const Chests& chests = {});

// Returns how many items with this id the lines about these chests mention. An item can be the content of a chest, or a
// closed chest itself.
uint32_t countInChestLines(uint16_t itemId, const Chests& chests);

// Returns whether the drop is a heart method that the server has converted into experience, because the player had no
// room for it.
bool isConvertedMethod(const GameNet::_t_SDropItemInfo& drop);

// Returns the forge points that the player gets for a duel of any kind.
constexpr int duelPointsOf(bool won) { return won ? 10 : 4; }

// --- Items that the server has used up ---

// Removes used items from the bag. If the bag has too few, the others are among the drops of the current battle. In
// this case, addLootToBag() later adds fewer of these drops to the bag.
void useUp(uint16_t itemId, uint32_t count);

// Removes the key that has opened the chest from the bag, and returns the key's table row. Returns null if the chest is
// closed.
const SItemBaseData* useKey(const GameNet::_t_SOpenBoxInfo& chest);

}  // namespace Halvorn
