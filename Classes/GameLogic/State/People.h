#pragma once

#include <vector>

#include "Classes/GameLogic/Records.h"

namespace Halvorn::Data {

// Data for the report of a new level, the ranking of equipment, and the popup about another player.
struct PeopleState {
  // The player's values in the last report of a new level, or those at the login before the first report. The next
  // report shows the changes since then.
  struct LevelReport {
    int level = 0;
    int places = 0;  // open slots of the lineup
    int stamina = 0;
  } lastLevelReport;

  // Ranking of the best pieces of one kind of equipment, which the player has last chosen.
  std::vector<GameNet::_t_SDBEquipRankInfo> RankEquipArray;
  // The other player whose lead hero the signed-in player has last looked at.
  GameNet::_SDetailPlayerInfo DetailPlayerInfo{};
};
inline PeopleState g_people;

}  // namespace Halvorn::Data
