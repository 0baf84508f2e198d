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

  // The best equipment of one kind, which the player has last asked for.
  std::vector<GameNet::_t_SDBEquipRankInfo> RankEquipArray;
  // The other player whom the player has last looked at.
  GameNet::_SDetailPlayerInfo DetailPlayerInfo{};
};
inline PeopleState g_people;

}  // namespace Halvorn::Data
