#include "Classes/GameLogic/State/Battle.h"

#include "Classes/GameLogic/State/Arena.h"
#include "Classes/GameLogic/State/Guild.h"

namespace Halvorn::Data {

Against BattleState::against() const {
  constexpr uint8_t kAgainstGame = 1;
  if (mPVPorPVE == kAgainstGame) return Against::Game;
  if (mPVPBattleType == ForEscort) return Against::Escort;
  if (mPVPBattleType == BetweenServers) return Against::OtherServer;

  // The masters of the guided duel have no role id.
  return g_arena.RankPlayerInfo.roleId == 0 ? Against::Masters : Against::Rival;
}

const GameNet::_SCConvoyTeamInfo& robbedEscort() {
  const auto* robbery = g_battle.queue.fighting<Robbery>();
  return robbery ? robbery->escort : g_guild.ConvoyTeamInfo;
}

}  // namespace Halvorn::Data
