#pragma once

#include <string>

#include "Classes/Core/LastLogin.h"

// How the login pages show a game server.
namespace Halvorn {

std::string serverCaption(const GameNet::_SGameServerInfo& server);  // its name, or both numbers of a merged one
std::string serverNumber(const GameNet::_SGameServerInfo& server);
const char* serverStatusPicture(const GameNet::_SGameServerInfo& server);

}  // namespace Halvorn
