#pragma once

#include <array>
#include <optional>
#include <vector>

#include "Classes/GameLogic/Player.h"
#include "Classes/UI/Battle/BattleLog.h"

namespace Halvorn {

engine::Color equipColour(int quality);
engine::Color boxColour(int quality);

// The bonuses of the player's first days. Each has a value while it runs: by how much it multiplies, the price of a
// quick battle, or by how much enhancement is cheaper.
enum FirstDaysBonus {
  ExperienceBonus = 1,
  DropBonus,
  SilverBonus,
  SmeltingBonus,
  SaleBonus,
  QuickBattleBonus,
  EnhancementBonus
};
std::optional<int> bonusValue(FirstDaysBonus bonus);
// 1 without it. The first days as a VIP may double what those of the player double already.
int bonusMultiplier(FirstDaysBonus bonus);

// What a battle gives without the bonuses, which the line names: those of the lead hero and of the first days.
LogLine experienceLine(int experience);
LogLine silverLine(int silver);
constexpr int duelPointsOf(bool won) { return won ? 10 : 4; }  // a duel, of any kind

// What battles drop before their end is told.
struct BattleLoot {
  Data::PlayerNumbers::Drops drops;
  std::vector<std::array<uint32_t, 5>> equips;  // stats and open gem slots of the pieces among them
};
// Takes what has arrived out of the player's waiting lists.
BattleLoot takePendingDrops();
using Chests = std::vector<GameNet::_t_SOpenBoxInfo>;
// Puts it into the bag, and tells what it is, but for what the lines of the chests tell.
std::vector<LogLine> collect(const BattleLoot& loot, const Chests& chests = {});
// How many such items the lines of these chests tell of: what was in them, and those that stay closed.
uint32_t inChestLines(uint16_t item, const Chests& chests);

// The servers have used up so many of an item, some of which may be there only when a battle has ended.
void useUp(uint16_t item, uint32_t count);

LogLine dropLine(const GameNet::_t_SDropItemInfo& drop);
// A heart method that found no room: its worth lies in the stored experience.
bool isStoredMethod(const GameNet::_t_SDropItemInfo& drop);
// In the adventure hub nobody reads the log: there tips name what was found.
void showLogLinesAsTips(const std::vector<LogLine>& lines);

// What so many chests had in them, or the key that they need.
LogLine boxLine(const GameNet::_t_SOpenBoxInfo& found, int opened = 1);
// An opened chest has taken its key, which leaves the bag. None for a closed one.
const SItemBaseData* useKey(const GameNet::_t_SOpenBoxInfo& found);

}  // namespace Halvorn
