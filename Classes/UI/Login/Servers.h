#pragma once

#include <string>

#include "Classes/Core/LastLogin.h"

// How a game server is shown to the player.
namespace Halvorn {

std::string serverNumber(const GameNet::_SGameServerInfo& server);
std::string serverName(const GameNet::_SGameServerInfo& server);
const char* serverStatusPicture(const GameNet::_SGameServerInfo& server);

}  // namespace Halvorn
