#pragma once

#include <cstdint>
#include <map>
#include <vector>

#include "Classes/GameLogic/BattleQueue.h"

namespace Halvorn::Data {

// Whom a battle is against: the game, a rival of the arena, the masters of the guided duel there, the escort that is
// robbed, or a player of another server.
enum class Against : uint8_t { Game, Rival, Masters, Escort, OtherServer };

struct BattleState {
  // Who wants a battle adds it and opens the battle page.
  BattleQueue queue;

  // The one that runs. The first two come with different messages; `against` is who reads them.
  uint8_t mPVPorPVE = 0;  // 1 against the game, 2 against a player
  enum Duel : uint8_t { InArena, ForEscort, BetweenServers } mPVPBattleType = InArena;
  Against against() const;
  bool guanka = false;                           // a stage loads: the wait overlay lingers
  bool bBattleBeginFlag = false;                 // a battle is starting: what drops now belongs to its end
  bool isReinBattleBegin = false;                // what it has changed is asked for at its end
  std::vector<GameNet::_t_SDropItemInfo> prize;  // besides what the enemies had: its end tells of it
  std::map<uint16_t, uint32_t>
      usedPendingDrops;  // by item: so many of those that its end will bring are used up already
};
inline BattleState g_battle;

// What the last robbery was about. Another search may have found somebody else since.
const GameNet::_SCConvoyTeamInfo& robbedEscort();

}  // namespace Halvorn::Data
