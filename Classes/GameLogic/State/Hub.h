#pragma once

#include <array>
#include <cstdint>
#include <string>

#include "Classes/GameLogic/Records.h"

namespace Halvorn::Data {

// The home page with its announcements.
struct HubState {
  // Whether the hub must request the red packets and the wealth god. It does so once after each login, because the
  // server doesn't send them by itself.
  bool areHubRequestsDue = true;

  // Whether the announcement board has opened by itself. It does so once after each login.
  bool isBoardSeen = false;

  // Days whose bonuses the player has seen when he last opened the board: the values that EventsState::NewCharDays and
  // OpenVipDays had then, or 0 without a bonus.
  std::array<int32_t, 2> seenBonuses{};

  // Announcements that wait to run over the top bar.
  std::string NormalAnnounce;              // news, shown again and again
  std::string PlayerAnnounce;              // news about players, shown once
  GameNet::_SItemAnnounce ItemAnnounce{};  // a valuable item, shown once
};
inline HubState g_hub;

}  // namespace Halvorn::Data
