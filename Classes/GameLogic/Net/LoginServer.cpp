/*
 * Signs the player in at the login server under main id 1, and then moves on to the game server.
 * sendAccountLogin connects and sends the account; the replies come to the handlers that
 * initialize_NMT_LS_Login registers. The server list fills g_gsServerList and picks g_ServerIndex,
 * and both must be set before an accepted login can find its server. The accepted login is stored
 * among the last logins, its key and names go into globals, and the connection to the game server
 * follows.
 */
#include <algorithm>
#include <cstring>

#include "Classes/Base/RootScene.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Base/WaitLayer.h"
#include "Classes/Core/Config.h"
#include "Classes/Core/LastLogin.h"
#include "Classes/Core/Logger.h"
#include "Classes/Core/Memory.h"
#include "Classes/GameLogic/Net/Login.h"
#include "Classes/NetWork/GameNet.h"
#include "Classes/NetWork/Request.h"
#include "sdk/Analytics.h"

namespace Halvorn {

std::string g_TDAccountId;

namespace GameNet {

bool g_bFastRegister = false;

namespace {

constexpr uint32_t kRefused = 230, kNoAccount = 246;

// An account that has played on this device, as the login server remembers it.
#pragma pack(push, 1)
struct KnownAccount {
  char account[40];
  char password[24];
  uint16_t server;
  uint16_t unused;
};
#pragma pack(pop)
// 40 + 24 + 2 + 2 bytes: without the packing and these exact sizes, every record after the first
// would be read from the wrong place.
static_assert(sizeof(KnownAccount) == 68);

// The MAC address is used only if there is no IMEI.
std::string deviceId() { return "and_" + (Config::IMEI.empty() ? Config::MAC : Config::IMEI); }

// Returns null for an index outside the list. A negative index becomes a huge number in the cast,
// so that one comparison covers both ends.
const _SGameServerInfo* chosenServer() {
  const auto index = static_cast<size_t>(g_ServerIndex);
  return index < g_gsServerList.size() ? &g_gsServerList[index] : nullptr;
}

// The list of servers, with the accounts that this device has used.
void Recv_NLL_Server_List(Net::Reader& in) {
  const uint16_t count = in.U16();
  in.Skip(2);
  if (count == 0) {
    tip(kNoAccount);
    closeGameSocket();
    return;
  }
  g_gsServerList = in.Records<_SGameServerInfo>(count);
  g_uLoginAction = 3;
  // The server of the last login, or the newest one when it is gone.
  const auto last = std::ranges::find_if(
      g_gsServerList, [](const _SGameServerInfo& server) { return +server.number == +g_lastServerInfo.number; });
  g_ServerIndex = static_cast<int32_t>(last - g_gsServerList.begin());
  // Without a match the index is one past the end: in a list of 5 servers it is 5, and this makes
  // it 4, the last entry.
  if (last == g_gsServerList.end()) --g_ServerIndex;

  const uint32_t accounts = in.U32();
  Logger::LogInfo("wAccountNum=%u", accounts);
  // Must be read before the loop, which fills the same list: a test of the list itself would stop
  // after the first account.
  const bool nothingRemembered = lastLoginInfo.empty();
  for (const KnownAccount& known : in.Records<KnownAccount>(accounts)) {
    // Accounts from the server only fill an empty list; logins stored on the device take
    // precedence.
    if (!nothingRemembered) break;
    _SLastLoginInfo record{};
    record.server.number = known.server;
    appStrcpy(record.account, known.account);
    appStrcpy(record.password, known.password);
    lastLoginInfo.push_back(record);
  }
  if (accounts > 0) g_bFirstLogin = false;
  Data::g_lastLoginServerNum = static_cast<uint8_t>(accounts);
}

// Puts the login in front of the caller's choice of server, because a new account moves
// g_ServerIndex to the last one in the list. An account is new if no password was typed and a fast
// registration was asked for; its name then serves as password. Clearing the flag keeps the next
// login from counting as new.
void rememberLogin(const std::string& account, const std::string& nickname) {
  _SLastLoginInfo record{};
  const bool isNew = !g_szLoginPassword[0] && g_bFastRegister;
  if (isNew) g_ServerIndex = static_cast<int32_t>(g_gsServerList.size()) - 1;
  if (const _SGameServerInfo* server = chosenServer()) record.server = *server;
  appStrcpy(record.account, account.c_str());
  appStrcpy(record.password, isNew ? account.c_str() : g_szLoginPassword);
  appStrcpy(record.nickname, nickname.c_str());
  g_bFastRegister = false;
  addLastLoginInfo(record);
  if (WriteLastLoginFile()) readLastLoginInfo();
}

// The account is accepted: on to the chosen game server.
void Recv_NLL_Login_Merge(Net::Reader& in) {
  const uint32_t result = in.U32();
  const uint64_t key = in.U64();
  const bool hasAccount = in.U16() != 0;
  const std::string account = in.Text(40), nickname = in.Text(25);
  if (result == 1) return tip(kRefused);
  if (!hasAccount) {
    tip(kNoAccount);
    closeGameSocket();
    return;
  }
  rememberLogin(account, nickname);
  if (result != 0) return tip(kRefused);

  // Looked up only now, since rememberLogin may have changed the index.
  const _SGameServerInfo* server = chosenServer();
  if (!server) return tip(kNoAccount);
  g_TDAccountId = formatText("%s:%d-%s", std::string(server->host), +server->port, account);
  analytics::account({.id = g_TDAccountId, .server = server->name});
  std::memcpy(g_qwRandKey, &key, sizeof g_qwRandKey);
  appStrcpy(g_szLoginAccount, account.c_str());
  appStrcpy(g_szNickName, nickname.c_str());
  g_pLoginFlag = true;
  connectGameServer(g_ServerIndex);
}

// The older form of the same.
void Recv_NLL_Login(Net::Reader& in) {
  // This reply has neither account nor nickname, so nothing is added to the last logins.
  const bool refused = in.U8() != 0;
  const uint64_t key = in.U64();
  std::memcpy(g_uMD5Key, &key, sizeof g_uMD5Key);
  if (refused) return tip(kRefused);
  connectGameServer(g_ServerIndex);
}

void sendDeviceReport() {
  Logger::LogInfo("handleLoginNetworkCallback_NET_ReadKey g_iPlatfromID=%d", Config::g_iPlatfromID);
  Request(1, 8, 68).I32(Config::g_iPlatfromID).Text(deviceId(), 64).Send();
}

}  // namespace

void sendAccountLogin(const std::string& account, const std::string& password) {
  connectLoginServer();
  g_bKicked = false;
  // The size is the sum of the fields: 4 + 40 + 24 + 64 + 3 * 2 = 138. A changed field needs a
  // changed size.
  Request(1, 6, 138)
      .I32(Config::g_iPlatfromID)
      .Text(account, 40)
      .Text(password, 24)
      .Text(deviceId(), 64)
      .U16(static_cast<uint16_t>(Config::g_iMainVersion))
      .U16(static_cast<uint16_t>(Config::g_iMajorVersion))
      .U16(static_cast<uint16_t>(Config::g_iMinorVersion))
      .Send(Wait::AtOnce);
}

void initialize_NMT_LS_Login(Area& area) {
  g_Upward.sendDeviceReport = sendDeviceReport;
  area.Register(1, Recv_NLL_Login);
  area.Register(6, Recv_NLL_Login_Merge);
  area.Register(8, Recv_NLL_Server_List);
}

}  // namespace GameNet

void Game::CRootScene::doLsLogin() { GameNet::sendAccountLogin(GameNet::g_szLoginAccount, GameNet::g_szLoginPassword); }

}  // namespace Halvorn
