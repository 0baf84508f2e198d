#pragma once

#include <vector>

#include "Classes/GameLogic/Records.h"

namespace Halvorn::Data {

struct ArenaState {
  std::vector<GameNet::_t_SRankInfo> RankPlayerArray;         // opponents
  std::vector<GameNet::_t_SRankInfo> FrontRankPlayerArray;    // the best of all
  std::vector<GameNet::_SSpecialTitleData> SpecialTitleData;  // who has one, among all players
  GameNet::_t_SRankInfo RankPlayerInfo{};                     // the one that was challenged

  // The cross-realm season.
  GameNet::_SPVPInfo PVPInfo{};
  GameNet::_SCrossPlayerInfo crossPlayerInfo{};  // the opponent
  bool ReqCrossInfoBattleLayer = false;          // a battle's end has asked for the season, so no page opens for it
};
inline ArenaState g_arena;

}  // namespace Halvorn::Data
