#pragma once

#include <cstdint>
#include <map>
#include <vector>

#include "Classes/GameLogic/BattleQueue.h"

namespace Halvorn::Data {

// Kind of opponent in a battle.
enum class Against : uint8_t {
  Game,         // monsters
  Rival,        // a player in the arena
  Masters,      // the game's own heroes, in the guided duel of the arena
  Escort,       // the hero who defends a robbed escort
  OtherServer,  // a player of another server, in the season
};

// The battles that the player has asked for, and the one that runs.
struct BattleState {
  // A screen that wants a battle adds it here, and opens the battle page.
  BattleQueue queue;

  // --- The battle that runs
  // The messages of a battle set these two fields. Use `against()` to read them.
  uint8_t mPVPorPVE = 0;  // 1 against monsters, 2 against a player
  enum Duel : uint8_t { InArena, ForEscort, BetweenServers } mPVPBattleType = InArena;
  Against against() const;

  // A battle has been announced, and its record is still to come. Drops that arrive in this time belong to its end.
  bool bBattleBeginFlag = false;
  bool guanka = false;             // the battle's stage is loading, so the wait overlay stays longer
  bool isReinBattleBegin = false;  // a reincarnation battle: its end has to request the new progress

  // --- Its rewards
  std::vector<GameNet::_t_SDropItemInfo> prize;  // reward of a stage of the dreamland or the noble houses

  // By item id: items that the player has used up although they are still pending. See
  // PlayerNumbers::pendingDropCounts.
  std::map<uint16_t, uint32_t> usedPendingDrops;
};
inline BattleState g_battle;

// Returns the escort of the robbery that is being fought, or else the escort that the last search has found. These can
// differ, because the player can search again while the robbery waits.
const GameNet::_SCConvoyTeamInfo& robbedEscort();

}  // namespace Halvorn::Data
