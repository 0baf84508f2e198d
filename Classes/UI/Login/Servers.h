#pragma once

#include <string>

#include "Classes/Core/LastLogin.h"

// Texts and pictures that show a game server to the player.
namespace Halvorn {

// Returns the server's number in the form "3区".
std::string serverNumber(const GameNet::_SGameServerInfo& server);

// Returns the server's name. If the server is merged with the next one, returns the numbers of both servers instead,
// such as "5-6合区".
std::string serverName(const GameNet::_SGameServerInfo& server);

// Returns the picture of the server's status, such as "full" or "maintenance".
const char* serverStatusPicture(const GameNet::_SGameServerInfo& server);

}  // namespace Halvorn
