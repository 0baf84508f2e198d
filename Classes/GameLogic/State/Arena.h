#pragma once

#include <vector>

#include "Classes/GameLogic/Records.h"

namespace Halvorn::Data {

// What the hub's requests are about: the answer opens the page.
struct OpensArena {};
struct OpensSeason {};

struct ArenaState {
  std::vector<GameNet::_t_SRankInfo> RankPlayerArray;         // opponents
  std::vector<GameNet::_t_SRankInfo> arrivingOpponents;       // those of a list that isn't complete yet
  std::vector<GameNet::_t_SRankInfo> FrontRankPlayerArray;    // the best of all
  GameNet::_SPlayerRankInfo playerRankInfo{};                 // the player's own place
  bool isOpening = false;                                     // the page waits for the opponents
  GameNet::_t_SRankInfo RankPlayerInfo{};                     // who fights it, as the server has him
  std::vector<GameNet::_SSpecialTitleData> SpecialTitleData;  // who has one, among all players
  uint16_t specialTitleOf(uint32_t role) const {              // 0 for none
    for (const GameNet::_SSpecialTitleData& title : SpecialTitleData) {
      if (title.roleId == role) return title.titleId;
    }
    return 0;
  }

  // The cross-realm season.
  GameNet::SeasonStatus PVPInfo{};
  GameNet::SeasonOpponent crossPlayerInfo{};  // the opponent
  std::vector<GameNet::_PVPRankInfo> CrossRankPlayerArray;
  std::vector<GameNet::_SJMBItemParam> CrossShop;
  std::vector<GameNet::_CrossFightReport> CrossReport;
};
inline ArenaState g_arena;

}  // namespace Halvorn::Data
