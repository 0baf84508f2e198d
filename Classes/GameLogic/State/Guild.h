#pragma once

#include <vector>

#include "Classes/GameLogic/Records.h"

namespace Halvorn::Data {

struct GuildState {
  GameNet::_SCConvoyTeamInfo ConvoyTeamInfo{};  // the escort that the last search has found
  GameNet::_SPlunderInfo PlunderInfo{};         // who guards it
  std::vector<GameNet::_RewardBase> PlunderDrops;
  // What the hall opens as soon as it knows the guild, for a daily task: 9 herbs, 10 and 11 trade, 12 the check-in.
  int32_t GHEnterFlag = -1;
};
inline GuildState g_guild;

}  // namespace Halvorn::Data
