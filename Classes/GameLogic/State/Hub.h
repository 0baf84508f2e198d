#pragma once

#include <string>

#include "Classes/GameLogic/Records.h"

namespace Halvorn::Data {

// What waits to run over the top bar.
struct HubState {
  std::string NormalAnnounce, PlayerAnnounce;
  GameNet::_SItemAnnounce ItemAnnounce{};  // what somebody has found
};
inline HubState g_hub;

}  // namespace Halvorn::Data
