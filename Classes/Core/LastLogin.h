#pragma once

#include <cstdint>
#include <string>
#include <vector>

// The accounts that have logged in on this device, and the account of the current login. The file "lastLoginInfo.bin"
// stores the remembered accounts. Main thread only.
namespace Halvorn {

namespace GameNet {

// A game server, as the login server sends it. The file contains the same record.
struct [[gnu::packed]] _SGameServerInfo {
  char host[40];
  char name[28];
  uint16_t number;
  uint16_t port;
  uint32_t status;     // 1 maintenance, 2 not open yet, 6 full, 7 new; others are normal
  uint16_t enterable;  // 1 if players can choose the server
  // 1 if this server was merged with the one that has the next number. The list of servers then shows both numbers.
  uint8_t merged;
};

// A remembered account, with the server of its last login.
struct [[gnu::packed]] _SLastLoginInfo {
  _SGameServerInfo server;
  char account[40];
  // Empty if the secure store has the password. Use loginPassword() instead.
  char password[24];
  char nickname[25];
};
static_assert(sizeof(_SGameServerInfo) == 79 && sizeof(_SLastLoginInfo) == 168);

// --- The current login

extern char g_szLoginAccount[40];
extern char g_szLoginPassword[24];
extern char g_szNickName[25];

// Key from an older form of the login server's reply. Nothing reads it.
extern uint8_t g_uMD5Key[8];
// Progress of the login: 3 once the list of game servers has arrived, 5 if the account has no role. Nothing reads it.
extern uint16_t g_uLoginAction;

// --- The remembered accounts

extern std::vector<_SLastLoginInfo> lastLoginInfo;  // most recent login first
extern _SGameServerInfo g_lastServerInfo;           // server of the first account
extern bool g_bFirstLogin;                          // true if no account is remembered

}  // namespace GameNet

namespace Data {

// Number of remembered accounts. It is updated when the list is read, written or received from the login server.
extern uint8_t g_lastLoginServerNum;

}  // namespace Data

// Reads lastLoginInfo from its file. The first account becomes the account of the current login. Does nothing if the
// file is missing or damaged, or if another version of the app has written it.
void readLastLoginInfo();

// Puts an account at the beginning of lastLoginInfo, and removes the oldest accounts if there are more than five.
void addLastLoginInfo(const GameNet::_SLastLoginInfo& login);

// Writes lastLoginInfo to its file. Returns false if the list is empty or the file can't be written. The file then
// still contains the earlier accounts.
bool WriteLastLoginFile();

// Returns an account by its index in lastLoginInfo, or null if there is none.
const GameNet::_SLastLoginInfo* getLoginInfo(int index);

// Returns the password of a remembered account. If neither the account nor the secure store has the password, for
// example after a new installation, returns the account's name: accounts that the server has created for new players
// have their name as the password.
std::string loginPassword(const GameNet::_SLastLoginInfo& login);

}  // namespace Halvorn
