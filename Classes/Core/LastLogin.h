#pragma once

#include <cstdint>
#include <string>
#include <vector>

// Who logs in, and who has logged in on this device: the file "lastLoginInfo.bin". Main thread.
namespace Halvorn {

namespace GameNet {

// A game server, as the login server's list and the file hold it.
struct [[gnu::packed]] _SGameServerInfo {
  char host[40];
  char name[28];
  uint16_t number;
  uint16_t port;
  uint32_t status;
  uint16_t enterable;
  uint8_t merged;
};

struct [[gnu::packed]] _SLastLoginInfo {
  _SGameServerInfo server;
  char account[40];
  char password[24];  // zeros in the file; see loginPassword
  char nickname[25];
};
static_assert(sizeof(_SGameServerInfo) == 79 && sizeof(_SLastLoginInfo) == 168);

// The login under way.
extern char g_szLoginAccount[40];
extern char g_szLoginPassword[24];
extern char g_szNickName[25];
extern uint8_t g_uMD5Key[8];
extern uint16_t g_uLoginAction;

extern std::vector<_SLastLoginInfo> lastLoginInfo;  // one record an account, most recent first
extern _SGameServerInfo g_lastServerInfo;           // the server of the first record
extern bool g_bFirstLogin;                          // no account is remembered

}  // namespace GameNet

namespace Data {
extern uint8_t g_lastLoginServerNum;
}

// Reads the file and takes over the identity of its first record. A missing or damaged file, or one of another version
// of the app, changes nothing.
void readLastLoginInfo();
// Puts an account in front. Five are kept.
void addLastLoginInfo(const GameNet::_SLastLoginInfo& record);
// False when nothing was written: the file, if there is one, then still speaks of former logins.
bool WriteLastLoginFile();

const GameNet::_SLastLoginInfo* getLoginInfo(int index);  // null outside the list

// The password of a remembered account. It lives in the secure store. After a new installation nothing is there, and
// the account may be one that the server has made up, whose name is its password.
std::string loginPassword(const GameNet::_SLastLoginInfo& record);

}  // namespace Halvorn
