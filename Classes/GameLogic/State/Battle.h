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
  Masters,      // the game's heroes in the guided duel
  Escort,       // the hero who defends a robbed escort
  OtherServer,  // a player of another server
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
  // The stage of a battle is loading, so the wait overlay stays longer.
  bool guanka = false;
  // The battle belongs to the reincarnation, so its end has to request the new progress.
  bool isReinBattleBegin = false;

  // --- Its rewards
  // Reward for a stage of the dreamland or the noble houses.
  std::vector<GameNet::_t_SDropItemInfo> prize;
  // Pending drops (see PlayerNumbers::pendingDropCounts) that the player has already used up, by item id.
  std::map<uint16_t, uint32_t> usedPendingDrops;
};
inline BattleState g_battle;

// Returns the escort of the robbery that is being fought, or else the escort that the last search has found. These can
// differ, because the player can search again while the robbery waits.
const GameNet::_SCConvoyTeamInfo& robbedEscort();

}  // namespace Halvorn::Data
