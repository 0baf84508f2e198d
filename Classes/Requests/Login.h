#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "Classes/Core/LastLogin.h"

// The way from the login server into the game: the chosen account, the game server and the role (main ids 1 and 2).
namespace Halvorn::GameNet {

// --- Logging in with an account

// Index of the remembered account that the player has chosen, for getLoginInfo(). The most recent account has index 0.
inline int g_AccountIndex = 0;

// Id of the account for the analytics service.
inline std::string g_TDAccountId;

// Logs in to the login server. If both texts are empty, the server creates a new account. The server chooses the
// account's name, which is also its password.
void sendAccountLogin(const std::string& account, const std::string& password);

// Whether the current login creates a new account.
inline bool g_bFastRegister = false;

// Identifies this device to the login server. The reply contains the game servers, and the accounts that this device
// has used.
void sendDeviceReport();

// --- Choosing a game server

// Chooses a game server by its number. Returns false, and changes nothing, if no server has this number.
bool selectServer(uint16_t number);

// Returns the game server that the player has chosen, or null if the client hasn't received the list of servers yet.
const _SGameServerInfo* selectedServer();

// Returns whether the client is connected to the game server. If not, shows a tip and connects again. The pages on
// which the player chooses or creates a role call this function before each request.
bool requireGameServer();

// --- The account's roles

// A single role of the account on the chosen game server, although the name says "list".
struct _DBPlayerList {
  uint32_t id;
  uint16_t level;
  std::string name;
};
// All roles of the account on this server, the one with the highest level first.
inline std::vector<_DBPlayerList> g_DBPlayerList;

// Requests the list of the account's roles.
void requestRoleList();

// Signs the player out. The server doesn't reply.
void sendLogout();

}  // namespace Halvorn::GameNet
