#pragma once

#include <cstddef>

#include "Classes/GameLogic/BattleRecord.h"

namespace Halvorn::GameNet {

// First slot of the second team in the record of a battle.
constexpr size_t kSecondTeamSlot = 8;

// Sets a unit of the second team in the record of the current battle: a hero of the opponent, or a monster. `index` is
// the unit's index within this team, 0 to 7.
void setOpponent(size_t index, const Data::BattleUnit& unit);

}  // namespace Halvorn::GameNet
