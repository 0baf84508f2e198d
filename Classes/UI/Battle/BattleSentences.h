#pragma once

#include <vector>

#include "Classes/GameLogic/State/Battle.h"
#include "Classes/UI/Battle/BattleLog.h"
#include "Classes/UI/Battle/BattlePlayback.h"

namespace Halvorn {

// Returns the lines that name the opponents at the beginning of a battle: one for each monster, or a single one for the
// team of another player.
std::vector<LogLine> encounterLines(const BattlePlayback& playback, Data::Against against);

// Returns the line of the battle log about an action: a random sentence about the attack, and another one about each of
// the first two targets. `round` counts from 1.
LogLine actionLine(const BattlePlayback& playback, FighterId actor, const Data::BattleAction& action, int round);

}  // namespace Halvorn
