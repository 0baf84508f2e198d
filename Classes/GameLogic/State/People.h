#pragma once

#include <vector>

#include "Classes/GameLogic/Records.h"

namespace Halvorn::Data {

// The report of a new level, and data of other players.
struct PeopleState {
  // The player's values in the last report of a new level, or at the login. The next report shows how they have
  // changed.
  struct LevelReport {
    int level = 0;
    int places = 0;  // open slots in the lineup
    int stamina = 0;
  } lastLevelReport;

  std::vector<GameNet::_t_SDBEquipRankInfo> RankEquipArray;  // the best equipment of the kind that was last requested
  GameNet::_SDetailPlayerInfo DetailPlayerInfo{};            // the player who was last requested
};
inline PeopleState g_people;

}  // namespace Halvorn::Data
