#pragma once

#include <vector>

#include "Classes/GameLogic/Records.h"

namespace Halvorn::Data {

// Request contexts (values that the client keeps with a request until the reply arrives). They mark the requests of the
// hub's buttons, whose replies open the arena or the season. Other requests for the same data open nothing.
struct OpensArena {};
struct OpensSeason {};

// The arena, and the season of duels between servers.
struct ArenaState {
  // --- The arena

  GameNet::_SPlayerRankInfo playerRankInfo{};               // the player's own rank
  std::vector<GameNet::_t_SRankInfo> FrontRankPlayerArray;  // the best players

  // Opponents whom the player can challenge, because their ranks are near his own.
  std::vector<GameNet::_t_SRankInfo> RankPlayerArray;
  // The next list of opponents, which arrives in several messages. It replaces RankPlayerArray when it is complete.
  std::vector<GameNet::_t_SRankInfo> arrivingOpponents;
  // Whether the arena opens when the next list of opponents is complete.
  bool isOpening = false;

  // Opponent in the last duel that the server has announced. The role id is 0 in the duel of the beginner's guide,
  // because its opponents are heroes of the game and belong to no player.
  GameNet::_t_SRankInfo RankPlayerInfo{};

  // Special titles of all players who have one.
  std::vector<GameNet::_SSpecialTitleData> SpecialTitleData;
  // Returns the id of the player's special title, or 0.
  uint16_t specialTitleOf(uint32_t roleId) const {
    for (const GameNet::_SSpecialTitleData& title : SpecialTitleData) {
      if (title.roleId == roleId) return title.titleId;
    }
    return 0;
  }

  // --- The season

  GameNet::SeasonStatus PVPInfo{};
  GameNet::SeasonOpponent crossPlayerInfo{};                // opponent of the next duel
  std::vector<GameNet::_PVPRankInfo> CrossRankPlayerArray;  // best players of each group
  std::vector<GameNet::_SJMBItemParam> CrossShop;           // goods of the season's shop
  std::vector<GameNet::_CrossFightReport> CrossReport;      // the player's duels, newest first
};
inline ArenaState g_arena;

}  // namespace Halvorn::Data
