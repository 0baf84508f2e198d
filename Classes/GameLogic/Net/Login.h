#pragma once

#include <string>
#include <vector>

#include "Classes/NetWork/Area.h"

// From the login server to a running game: main id 1, and the part of main id 2 that signs the player in.
namespace Halvorn::GameNet {

// A role of the account on the chosen server, as the role picker shows it.
struct Role {
  uint32_t id = 0;
  uint16_t level = 0;
  std::string name;
};
extern std::vector<Role> g_DBPlayerList;  // highest level first

// The player asked for a new account without typing one: the server makes it up, with its name as password.
extern bool g_bFastRegister;

// Sends the account login; empty texts ask for a new account.
void sendAccountLogin(const std::string& account, const std::string& password);
// Back to the login of the server, without waiting for a reply.
void sendLogout();

void initialize_NMT_LS_Login(Area& area);
void initialize_NMT_GS_Login(Area& area);

}  // namespace Halvorn::GameNet

namespace Halvorn {
extern std::string g_TDAccountId;  // the account as the statistics know it
}
