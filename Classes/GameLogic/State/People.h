#pragma once

#include <string>
#include <vector>

#include "Classes/GameLogic/Records.h"

namespace Halvorn::Data {

struct PeopleState {
  // What the last report of a new level has told; the login begins with what the player has then.
  struct LevelReport {
    int level = 0, places = 0, stamina = 0;
  } lastLevelReport;

  std::vector<GameNet::_t_SDBEquipRankInfo> RankEquipArray;  // the best of the kind asked for last
  GameNet::_SDetailPlayerInfo DetailPlayerInfo{};            // the player that was asked for last
};
inline PeopleState g_people;

}  // namespace Halvorn::Data
