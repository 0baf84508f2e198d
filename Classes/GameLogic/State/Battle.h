#pragma once

#include <cstdint>
#include <map>
#include <vector>

#include "Classes/GameLogic/BattleQueue.h"
#include "Classes/GameLogic/Records.h"

namespace Halvorn::Data {

// Kinds of opponents in a battle.
enum class Against : uint8_t {
  Monsters,
  ArenaOpponent,  // player in the arena
  Masters,        // opponents in the guided duel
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

  // Whether the server has announced a battle, but hasn't sent its record yet. Drops that arrive in the meantime are
  // shown at the end of this battle: see PlayerNumbers::pendingDrops.
  bool bBattleBeginFlag = false;
  // Whether the client has requested a battle and still has to load its stage. In this case, the wait overlay stays for
  // at least one second.
  bool guanka = false;
  // Whether the client has requested a battle of the reincarnation from the server. At the end of this battle, it
  // requests the player's new progress in the reincarnation.
  bool isReinBattleBegin = false;

  // --- Rewards of the current battle

  // Extra reward for a stage of the dreamland or the noble houses. The end of the battle shows and clears it.
  std::vector<GameNet::_t_SDropItemInfo> prize;
  // Pending drops that were used up before the client has added them to the bag: number of items, by item id. See
  // PlayerNumbers::pendingDropCounts.
  std::map<uint16_t, uint32_t> usedPendingDrops;
};
inline BattleState g_battle;

// Returns the escort of the current robbery. Without a robbery, returns the escort that the last search has found. The
// two can differ, because the player can search again while a robbery waits for its battle.
const GameNet::_SCConvoyTeamInfo& robbedEscort();

}  // namespace Halvorn::Data
