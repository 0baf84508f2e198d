#pragma once

#include <cstddef>

#include "Classes/GameLogic/BattleRecord.h"

namespace Halvorn::GameNet {

// Sets a unit of the second team in the next battle: a hero of the opponent, or a monster. `index` is the unit's index
// within this team, 0 to 7. The function is in Battle.cpp.
void setSecondTeamUnit(size_t index, const Data::BattleUnit& unit);

}  // namespace Halvorn::GameNet
