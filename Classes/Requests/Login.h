#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "Classes/Core/LastLogin.h"

// From the login server to a running game: main id 1, and the part of main id 2 that signs the player in.
namespace Halvorn::GameNet {

// The remembered login that the player has chosen, as an index for getLoginInfo. The last one comes first.
inline int g_AccountIndex = 0;
// Lets the next login lead to the server of that number. False, and nothing changed, when the list has none.
bool selectServer(uint16_t number);
// The server that the player is on, or will be with the next login; none before the list has come.
const _SGameServerInfo* selectedServer();

// A role of the account on the chosen server.
struct _DBPlayerList {
  uint32_t id;
  uint16_t level;
  std::string name;
};
inline std::vector<_DBPlayerList> g_DBPlayerList;  // the highest level first

// Empty texts ask for a new account: the server makes up its name, which is also its password.
void sendAccountLogin(const std::string& account, const std::string& password);
inline bool g_bFastRegister = false;  // the login under way asks for a new account
void sendDeviceReport();
void requestRoleList();  // of the account, on the game server
// For steps of the player between the login and the game: whether the game server still listens. If not, a tip says so,
// and the way there is made again, to the same step.
bool checkGameServer();
// Leaves the game server's world; nothing comes back.
void sendLogout();

inline std::string g_TDAccountId;  // the account as the statistics know it

}  // namespace Halvorn::GameNet
