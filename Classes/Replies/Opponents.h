#pragma once

#include "Classes/GameLogic/BattleRecord.h"

namespace Halvorn::GameNet {

constexpr size_t kSecondTeam = 8;  // its first slot in the record of a battle

// Who stands there in the second team.
void setOpponent(size_t place, const Data::BattleUnit& opponent);

}  // namespace Halvorn::GameNet
