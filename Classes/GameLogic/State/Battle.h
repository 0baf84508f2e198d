#pragma once

#include <cstdint>
#include <map>
#include <vector>

#include "Classes/GameLogic/BattleQueue.h"
#include "Classes/GameLogic/Records.h"

namespace Halvorn::Data {

// Kinds of opponents in a battle.
enum class Against : uint8_t {
  Monsters,       // monsters of the game
  ArenaOpponent,  // player in the arena
  Masters,        // heroes in the guide's duel
  Escort,         // hero who defends an escort
  OtherServer,    // player in the season
};

// The battles that the player has requested, and the current one.
struct BattleState {
  // Requested battles. To start a battle, a screen adds it here and opens the battle page.
  BattleQueue queue;

  // --- The current battle

  // The kind of battle, as the server's messages have set it. `against()` returns it as one value.
  uint8_t mPVPorPVE = 0;  // 1 against monsters, 2 duel
  enum Duel : uint8_t { InArena, ForEscort, BetweenServers } mPVPBattleType = InArena;
  Against against() const;

  // Whether a battle is announced whose record hasn't arrived yet. Drops that arrive in the meantime belong to the end
  // of this battle: see PlayerNumbers::pendingDrops.
  bool bBattleBeginFlag = false;
  // Whether a battle was requested whose stage still has to load. The wait overlay then stays for at least one second.
  bool guanka = false;
  // Whether the battle is one of the reincarnation. At its end, the client requests the new progress.
  bool isReinBattleBegin = false;

  // --- Rewards of the current battle

  // Extra reward for a stage of the dreamland or the noble houses. The end of the battle shows and clears it.
  std::vector<GameNet::_t_SDropItemInfo> prize;
  // Number of items, by item id, that the player has used up before the end of the battle added them to the bag. See
  // PlayerNumbers::pendingDropCounts.
  std::map<uint16_t, uint32_t> usedPendingDrops;
};
inline BattleState g_battle;

// Returns the escort of the current robbery. Without a robbery, returns the escort that the last search has found. The
// two can differ, because the player can search again while a robbery waits for its battle.
const GameNet::_SCConvoyTeamInfo& robbedEscort();

}  // namespace Halvorn::Data
