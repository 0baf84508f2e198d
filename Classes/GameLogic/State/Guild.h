#pragma once

#include <vector>

#include "Classes/GameLogic/Records.h"

namespace Halvorn::Data {

struct GuildState {
  GameNet::_SCConvoyTeamInfo ConvoyTeamInfo{};  // the escort that the last search has found
  GameNet::_SPlunderInfo PlunderInfo{};         // who guards it
  std::vector<GameNet::_RewardBase> PlunderDrops;
};
inline GuildState g_guild;

}  // namespace Halvorn::Data
