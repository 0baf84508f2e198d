#pragma once

#include "Classes/GameLogic/State/Battle.h"
#include "Classes/UI/Battle/Fighter.h"

namespace Halvorn {

// The two teams of a battle.
struct BattleTeams {
  Team left;  // the player's team
  Team right;
  bool leftIsFirst;  // whether the player's team has the slots 0 to 7 in the record
};

// Returns the teams of the battle whose record has just arrived (Data::g_BattleData): the player's lineup on the left,
// and monsters or another player's heroes on the right.
BattleTeams readTeams(Data::Against against);

// Returns the player's lineup with full life. The battlefield shows this team until the first battle begins.
Team ownTeamBeforeBattle();

}  // namespace Halvorn
