#pragma once

#include <cstdint>
#include <map>
#include <vector>

#include "Classes/GameLogic/BattleQueue.h"

namespace Halvorn::Data {

struct BattleState {
  // Who wants a battle adds it and opens the battle page.
  BattleQueue queue;

  // The one that runs.
  uint8_t mPVPorPVE = 0;                         // 1 against the game, 2 against a player
  uint8_t mPVPBattleType = 0;                    // 0 arena, 1 escort robbery, 2 cross-realm
  bool guanka = false;                           // a stage loads: the wait overlay lingers
  bool bBattleBeginFlag = false;                 // a battle is starting: what drops now belongs to its end
  bool isReinBattleBegin = false;                // what it has changed is asked for at its end
  std::vector<GameNet::_t_SDropItemInfo> prize;  // besides what the enemies had: its end tells of it
  std::map<uint16_t, uint32_t> usedLoot;  // by item: so many of those that its end will bring are used up already
};
inline BattleState g_battle;

// What the last robbery was about. Another search may have found somebody else since.
const GameNet::_SCConvoyTeamInfo& robbedEscort();

}  // namespace Halvorn::Data
