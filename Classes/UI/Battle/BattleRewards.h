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
// are the amounts without bonuses. The line also shows two bonuses: that of the lead hero, and that of the first days.
LogLine experienceLine(int experience);
LogLine silverLine(int silver);

// Returns the line about a drop, or an empty line if the configuration lacks the drop.
LogLine dropLine(const GameNet::_t_SDropItemInfo& drop);

// Returns the line about a chest. If the chest was opened, the line names its key and its content. If it stayed closed,
// the line names the key that the player lacks. Returns an empty line if the configuration lacks the chest.
//
// One line can also stand for several opened chests with the same kind of content. In this case, `openedCount` is the
// number of chests, and `chest.count` the sum of their contents.
LogLine chestLine(const GameNet::_t_SOpenBoxInfo& chest, int openedCount = 1);

// Returns the colour for the name of an item or a piece of equipment of this quality.
engine::Color equipColour(int quality);

// Shows the first text of each line as a tip if the player is in the adventure hub, where he doesn't see the battle
// log.
void showTipsInAdventureHub(const std::vector<LogLine>& lines);

// --- The drops of a battle ---

// The drops of a battle. They arrive before its record, but the client shows them only at its end.
struct BattleLoot {
  Data::PlayerNumbers::Drops drops;
  // For each piece of equipment in `drops`, in the same order: its four stats, and the number of its open gem slots.
  std::vector<std::array<uint32_t, 5>> equips;
};

// The chests from a battle, opened or closed.
using Chests = std::vector<GameNet::_t_SOpenBoxInfo>;

// Takes the pending drops from the player, and returns them. They belong to the battle whose record arrives next.
BattleLoot takePendingDrops();

// Adds the drops to the bag, and returns the lines about them for the battle log. `chests` are the chests that have
// lines of their own in the log (see chestLine). Drops that are mentioned there get no second line.
std::vector<LogLine> addLootToBag(const BattleLoot& loot, const Chests& chests = {});

// Returns the number of items with this id in the lines about the chests (see chestLine): items from opened chests, and
// chests that stayed closed.
uint32_t countInChestLines(uint16_t itemId, const Chests& chests);

// Returns whether the drop is a heart method that the server has converted into experience, because the player had no
// room for it.
bool isConvertedMethod(const GameNet::_t_SDropItemInfo& drop);

// Returns the forge points that the player gets for a duel of any kind.
constexpr int forgePointsForDuel(bool won) { return won ? 10 : 4; }

// --- Items that the server has used up ---

// Removes items from the bag that the server has used up. If the bag has too few of them, the others are drops of the
// current battle, which aren't in the bag yet. At the end of the battle, addLootToBag() then adds fewer of these drops.
void useUp(uint16_t itemId, uint32_t count);

// Removes the key of an opened chest from the bag, and returns the key's table row. If the chest stayed closed, does
// nothing and returns null.
const SItemBaseData* useKey(const GameNet::_t_SOpenBoxInfo& chest);

}  // namespace Halvorn
