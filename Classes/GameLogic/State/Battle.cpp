#include "Classes/GameLogic/State/Battle.h"

#include "Classes/GameLogic/State/Arena.h"
#include "Classes/GameLogic/State/Guild.h"

namespace Halvorn::Data {

Against BattleState::against() const {
  constexpr uint8_t kPVE = 1;
  if (mPVPorPVE == kPVE) return Against::Monsters;
  if (mPVPBattleType == ForEscort) return Against::Escort;
  if (mPVPBattleType == BetweenServers) return Against::OtherServer;

  // The other duels are those of the arena. One of them belongs to the beginner's guide, and its opponents are no
  // players.
  const bool isGuidedDuel = g_arena.RankPlayerInfo.roleId == 0;
  return isGuidedDuel ? Against::Masters : Against::ArenaOpponent;
}

const GameNet::_SCConvoyTeamInfo& robbedEscort() {
  const auto* robbery = g_battle.queue.findCurrent<Robbery>();
  const GameNet::_SCConvoyTeamInfo& lastEscortFound = g_guild.ConvoyTeamInfo;
  return robbery ? robbery->escort : lastEscortFound;
}

}  // namespace Halvorn::Data
