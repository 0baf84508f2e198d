#pragma once

#include "Classes/GameLogic/State/Battle.h"
#include "Classes/UI/Battle/BattlePlayback.h"

namespace Halvorn {

struct BattleTeams {
  Team left, right;
  bool leftIsFirst;  // whether the player's team has the slots 0 to 7
};

// Who meets in the battle whose record has arrived: the player's lineup, and monsters or other players' heroes.
BattleTeams readTeams(Data::Against against);
// The player's, unhurt: it waits for its first battle.
Team readOwnTeam();

}  // namespace Halvorn
