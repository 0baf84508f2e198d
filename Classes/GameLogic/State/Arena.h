#pragma once

#include <vector>

#include "Classes/GameLogic/Records.h"

namespace Halvorn::Data {

// Request contexts of the buttons on the hub. The reply opens the arena, or the season.
struct OpensArena {};
struct OpensSeason {};

// The arena, and the season of duels between servers.
struct ArenaState {
  // --- The arena
  GameNet::_SPlayerRankInfo playerRankInfo{};               // the player's own rank
  std::vector<GameNet::_t_SRankInfo> FrontRankPlayerArray;  // the best players

  // Players around the player's rank, whom he can challenge. The list arrives in several messages, and
  // `arrivingOpponents` collects it until it is complete.
  std::vector<GameNet::_t_SRankInfo> RankPlayerArray;
  std::vector<GameNet::_t_SRankInfo> arrivingOpponents;
  // The arena opens when this list is complete.
  bool isOpening = false;

  // Opponent in the last duel that was announced. Role id 0 stands for the masters of the guided duel, who belong to
  // the game.
  GameNet::_t_SRankInfo RankPlayerInfo{};

  // Special titles of all players, and the title of one of them, or 0.
  std::vector<GameNet::_SSpecialTitleData> SpecialTitleData;
  uint16_t specialTitleOf(uint32_t roleId) const {
    for (const GameNet::_SSpecialTitleData& title : SpecialTitleData) {
      if (title.roleId == roleId) return title.titleId;
    }
    return 0;
  }

  // --- The season
  GameNet::SeasonStatus PVPInfo{};
  GameNet::SeasonOpponent crossPlayerInfo{};                // opponent of the next duel
  std::vector<GameNet::_PVPRankInfo> CrossRankPlayerArray;  // the best players of all groups
  std::vector<GameNet::_SJMBItemParam> CrossShop;           // goods of the season's shop
  std::vector<GameNet::_CrossFightReport> CrossReport;      // the player's duels, newest first
};
inline ArenaState g_arena;

}  // namespace Halvorn::Data
