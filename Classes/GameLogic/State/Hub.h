#pragma once

#include <array>
#include <string>

#include "Classes/GameLogic/Records.h"

namespace Halvorn::Data {

struct HubState {
  bool areHubRequestsDue = true;  // the servers have not been asked yet for what they tell on request only
  bool isBoardSeen = false;       // the day's events open by themselves, but once

  // Bonuses of the first days that ran when the player last looked at the board, by their day.
  std::array<int32_t, 2> seenBonuses{};

  // What waits to run over the top bar.
  std::string NormalAnnounce, PlayerAnnounce;
  GameNet::_SItemAnnounce ItemAnnounce{};  // what somebody has found
};
inline HubState g_hub;

}  // namespace Halvorn::Data
