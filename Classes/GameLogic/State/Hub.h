#pragma once

#include <array>
#include <cstdint>
#include <string>

#include "Classes/GameLogic/Records.h"

namespace Halvorn::Data {

// The home page with its announcements.
struct HubState {
  // The hub still has to request the data that the server doesn't send by itself: red packets and the wealth god.
  bool areHubRequestsDue = true;

  // The announcement board opens by itself once, and has done so.
  bool isBoardSeen = false;

  // Days of the two bonuses (EventsState::NewCharDays and OpenVipDays) when the player last opened the board.
  std::array<int32_t, 2> seenBonuses{};

  // Announcements that still have to run over the top bar.
  std::string NormalAnnounce;              // news, which run again and again
  std::string PlayerAnnounce;              // runs once
  GameNet::_SItemAnnounce ItemAnnounce{};  // a player's valuable find; runs once
};
inline HubState g_hub;

}  // namespace Halvorn::Data
