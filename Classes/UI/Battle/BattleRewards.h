#pragma once

#include <array>
#include <vector>

#include "Classes/GameLogic/Player.h"
#include "Classes/UI/Battle/BattleLog.h"

namespace Halvorn {

engine::Color equipColour(int quality);
engine::Color boxColour(int quality);

// By how much a bonus of the player's first days multiplies; 1 without it.
enum FirstDaysBonus { ExperienceBonus = 1, SilverBonus = 3, QuickBattleBonus = 6 };
int bonusMultiplier(FirstDaysBonus bonus);

// What battles drop before their end is told.
struct BattleLoot {
  Data::PlayerNumbers::Drops drops;
  std::vector<std::array<uint32_t, 5>> equips;  // stats and open gem slots of the pieces among them
};
// Takes what has arrived out of the player's waiting lists.
BattleLoot takeLoot();
// Puts it into the bag, and tells what it is.
std::vector<LogLine> collect(const BattleLoot& loot);

// What a chest had in it, or the key that it needs. `useKey` takes the key out of the bag.
LogLine boxLine(const GameNet::_t_SOpenBoxInfo& found, bool useKey);

}  // namespace Halvorn
