#include "Classes/NetWork/GameNet.h"

#include <algorithm>
#include <any>
#include <charconv>
#include <chrono>
#include <cstring>
#include <memory>
#include <thread>
#include <utility>
#include <vector>

#include "Classes/Core/Assert.h"
#include "Classes/Core/Config.h"
#include "Classes/Core/Logger.h"
#include "Classes/Core/Memory.h"
#include "Classes/Core/UiCallbacks.h"
#include "Classes/NetWork/GameNetManager.h"
#include "Classes/NetWork/Heartbeat.h"
#include "Classes/NetWork/NetException.h"
#include "Classes/NetWork/Request.h"
#include "Classes/NetWork/WaitState.h"

namespace Halvorn {

int32_t g_EnterBackgroundStatus = 0;

namespace GameNet {

char g_szTimeStamp[24];
char g_szServerSign[33];
char g_szEZSid[47];
char g_szLoginIp4[32];
uint16_t g_uLoginPort = 0;
std::vector<_SGameServerInfo> g_gsServerList;
int32_t g_ServerIndex = 0;
uint16_t g_SelectedServerId = 0;
uint8_t g_qwRandKey[8];
uint32_t g_dlPlayerId = 0;
char g_szCreateName[25];
uint8_t g_CreateSex = 0;
uint8_t g_CreateRace = 0;
uint32_t g_PetId = 0;
bool g_wasRoleCreationInterrupted = false;
bool g_bReconnectBlag = false;
bool g_bKicked = false;

namespace {

using Clock = std::chrono::steady_clock;

// Sub ids of main id 2.
enum GameLoginRequest : uint8_t { CreateRole = 4, Login = 29 };

namespace texts {
constexpr uint32_t noGameServer = 528, noLoginServer = 831;
}

// The connection, its thread, and the manager that uses it.
struct Network {
  Net::NetTcpUnit unit;
  CGameNetManager manager;
  // The thread starts as soon as this member is created, so `unit` must come before it.
  std::thread thread{[this] {
    while (!unit.Quit()) {
      unit.Dispatch();
    }
  }};

  ~Network() {
    unit.RequestQuit();
    thread.join();
  }
};
std::unique_ptr<Network> network;

// After a lost connection, the client reconnects at once, unless it has done so within this time. Otherwise a server
// that closes all connections would be overloaded by the attempts of all players.
constexpr auto kTimeBetweenReconnects = std::chrono::seconds(3);
Clock::time_point lastReconnect;
Clock::time_point lastReconnectForRole;

// Whether the player has seen the message that the game server can't be reached. The message isn't repeated for each
// attempt to reconnect. It can appear again after an attempt has succeeded, or after connect() was called.
bool isFailureShown = false;

template <size_t N>
void copyIfGiven(char (&target)[N], const char* source) {
  if (source) appStrcpy(target, source);
}

// --- Events of the connection to the login server ---

void handleLoginNetworkCallback(uint32_t kind, uint32_t, const std::string&) {
  if (kind != Net::NetTcpUnit::kKeyRead) return;
  // The player may have sent the login before the connection was made. That request goes to the server only now, so its
  // time limit begins again.
  Data::restartWait();
  g_uiCallbacks.sendDeviceReport();
}

// Handles a connection that was lost or couldn't be made.
void handleLoginNetworkErrorCallback(uint32_t code, const std::string&) {
  // The login server may close the connection before the player logs in. He needn't know that, because his login makes
  // a new connection. But if he waits for a reply, the login has failed.
  const bool mustInformPlayer = !Net::isConnectionLoss(code) || Data::isWaiting();
  if (mustInformPlayer) g_uiCallbacks.loginFailed(texts::noLoginServer);
  Data::endPendingRequests();
}

// --- Events of the connection to a game server ---

void handleGameNetworkCallback(uint32_t kind, uint32_t, const std::string&) {
  if (kind != Net::NetTcpUnit::kKeyRead) return;
  Logger::LogInfo("handleGameNetworkCallback_NET_ReadKey");
  isFailureShown = false;
  if (isReconnecting()) {
    sendHandleGameNetwork_Reconnect();
  } else {
    g_uiCallbacks.requestRoleList();
  }
}

// Reconnects at once, unless the client has done so a moment ago. Further attempts are left to the root scene, which
// reconnects every few seconds while isReconnecting() returns true.
void reconnectSignedInPlayer() {
  if (isReconnecting()) return;
  const bool mayReconnectNow = Clock::now() - lastReconnect >= kTimeBetweenReconnects;
  if (mayReconnectNow) {
    TcpNetReconnect();
  } else {
    g_bReconnectBlag = true;
  }
}

// Returns whether the server still has to reply to createRole().
bool isCreatingRole() {
  return std::ranges::any_of(Data::g_pendingRequests, [](const Data::PendingRequest& request) {
    return request.mainId == 2 && request.subId == CreateRole;
  });
}

// Reconnects after a connection that was lost while a role was being created. The client then requests the account's
// roles, because the server may have created the role before the connection was lost. If so, the game begins with this
// role.
void reconnectForRole() {
  lastReconnectForRole = Clock::now();
  Data::endPendingRequests();
  connectGameServer(g_ServerIndex);
  g_wasRoleCreationInterrupted = true;  // connectGameServer() has reset this
}

// Handles a game server that can't be reached. Ends the pending requests, and informs the player.
void onServerUnreachable() {
  // If the player is signed in, the root scene reconnects, and the wait continues.
  if (!Data::isSignedIn()) Data::endPendingRequests();

  const bool isInBackground = g_EnterBackgroundStatus != 0;
  if (isInBackground || isFailureShown) return;
  isFailureShown = true;
  g_uiCallbacks.loginFailed(texts::noGameServer);
}

// Handles a connection that was lost or couldn't be made.
void handleGameNetworkErrorCallback(uint32_t code, const std::string& text) {
  Logger::LogError("handleGameNetworkErrorCallback[%d],[%s]", code, text.c_str());
  if (!Net::isConnectionLoss(code)) return onServerUnreachable();
  if (Data::isSignedIn()) return reconnectSignedInPlayer();

  const bool mayReconnectNow = Clock::now() - lastReconnectForRole >= kTimeBetweenReconnects;
  if (isCreatingRole() && mayReconnectNow) return reconnectForRole();

  // Before the player is signed in, a lost connection matters only if he waits for a reply.
  if (Data::isWaiting()) onServerUnreachable();
}

// --- Requests ---

// Request context of the login that sendHandleGameNetwork_Reconnect() sends.
struct Reconnect {};

void sendLogin(Wait wait, std::any context = {}) {
  Request(2, Login, 66)
      .Text(g_szLoginAccount, 40)
      .Bytes(g_qwRandKey, sizeof g_qwRandKey)
      .I32(Config::g_iPlatfromID)
      .U16(g_SelectedServerId)
      .U16(0)  // not used
      .U16(static_cast<uint16_t>(Config::g_iMainVersion))
      .U16(static_cast<uint16_t>(Config::g_iMajorVersion))
      .U16(static_cast<uint16_t>(Config::g_iMinorVersion))
      .U32(g_dlPlayerId)
      .Send(wait, std::move(context));
}

// --- Connections ---

enum class ServerKind { Login, Game };

void connect(ServerKind kind, std::string_view address, uint16_t port) {
  g_bReconnectBlag = false;
  g_wasRoleCreationInterrupted = false;
  isFailureShown = false;

  // Drops the last messages of the old server. Otherwise they would be handled as messages of the new one.
  Net::NetTcpUnit& unit = network->unit;
  unit.ResetConnect();

  const bool isLoginServer = kind == ServerKind::Login;
  network->manager.SetIsLoginServer(isLoginServer);
  unit.InitializeIpAdderss(address, port);
  unit.SetHandshakeKey(Config::handshakeKey);
  unit.SetNetCallbackFunc(isLoginServer ? handleLoginNetworkCallback : handleGameNetworkCallback);
  unit.SetNetCallbackErrorFunc(isLoginServer ? handleLoginNetworkErrorCallback : handleGameNetworkErrorCallback);
  unit.Start();
}

}  // namespace

int initializeGameNetwork() {
  appMemset(g_szLoginAccount, 0, sizeof g_szLoginAccount);
  appMemset(g_szLoginPassword, 0, sizeof g_szLoginPassword);
  appMemset(g_szLoginIp4, 0, sizeof g_szLoginIp4);
  g_uLoginPort = 0;

  network = std::make_unique<Network>();
  network->manager.SetTcpUnit(&network->unit);
  g_GameNetManager = &network->manager;
  Logger::LogInfo("initialize Game Network Successful!");
  return 1;
}

int uninitializeGameNetwork() {
  g_GameNetManager = nullptr;
  network.reset();
  Logger::LogInfo("uninitialize Game Network");
  return 1;
}

int LoadLoginServerInfo() {
  appStrcpy(g_szLoginIp4, Config::g_szIpAddress.c_str());
  const std::string& port = Config::g_szServerPort;
  g_uLoginPort = 0;  // the result for an invalid text
  std::from_chars(port.data(), port.data() + port.size(), g_uLoginPort);

  appMemset(g_uMD5Key, 0, sizeof g_uMD5Key);
  g_gsServerList.clear();
  g_uLoginAction = 0;
  return 0;
}

void initializeLoginInfo(const char* account) { copyIfGiven(g_szLoginAccount, account); }

void initializeLoginInfo(const char* account, const char* password) {
  copyIfGiven(g_szLoginAccount, account);
  copyIfGiven(g_szLoginPassword, password);
}

void initializeLoginInfo(const char* account, const char* timeStamp, const char* sign) {
  copyIfGiven(g_szLoginAccount, account);
  copyIfGiven(g_szTimeStamp, timeStamp);
  copyIfGiven(g_szServerSign, sign);
}

void initializeEZSidInfo(const char* session) { copyIfGiven(g_szEZSid, session); }

void connectLoginServer() {
  if (!network || network->unit.LeadsTo(g_szLoginIp4, g_uLoginPort)) return;
  // The notice is for the support staff, the other line for developers.
  Logger::LogNotice("asks the login server %s:%d", g_szLoginIp4, g_uLoginPort);
  Logger::LogInfo("connectLoginServer... %s:%d", g_szLoginIp4, g_uLoginPort);
  connect(ServerKind::Login, g_szLoginIp4, g_uLoginPort);
}

void connectGameServer(int32_t index) {
  const bool isInList = index >= 0 && static_cast<size_t>(index) < g_gsServerList.size();
  if (!HALVORN_CHECK(isInList, "connectGameServer Index>= 0 && Index <g_gsServerList.size() ")) return;

  const _SGameServerInfo& server = g_gsServerList[index];
  const std::string host(server.host, strnlen(server.host, sizeof server.host));
  g_ServerIndex = index;
  g_SelectedServerId = server.number;
  Logger::LogInfo("RefreshActivityData... and   serverid = %d", server.number);
  g_uiCallbacks.refreshActivityData(server.number);

  // The notice is for the support staff, the other line for developers.
  Logger::LogNotice("goes to game server %d, %s:%d", server.number, host.c_str(), server.port);
  Logger::LogInfo("connectGameServer... %s:%d", host.c_str(), server.port);
  if (network) connect(ServerKind::Game, host, server.port);
}

void TcpNetReconnect() {
  if (!network || getSocketStatus() != Net::NetTcpUnit::NS_Idle) return;
  g_bReconnectBlag = true;
  lastReconnect = Clock::now();
  network->unit.Start();
}

void closeGameSocket() {
  g_bReconnectBlag = false;
  Data::endPendingRequests();
  if (network) network->unit.CloseConnect();
}

void resetGameSocket() {
  g_bReconnectBlag = false;
  if (network) network->unit.ResetConnect();
}

Net::NetTcpUnit::ENetStatus getSocketStatus() {
  return network ? network->unit.GetNetStatus() : Net::NetTcpUnit::NS_Idle;
}

int checkGameNetworkStatus() { return network ? network->unit.CheckSocketRecvStatus() : 0; }

void loginServer() { sendLogin(Wait::SpinnerAtOnce); }

// Messages may have been lost with the connection. So this sends the complete login, whose replies contain the player's
// whole state. The reply to the shorter login 2/31 contains little more than the player's money.
//
// The login doesn't block touches, because the root scene limits the time for the reply.
void sendHandleGameNetwork_Reconnect() {
  // Removes the login that was sent after an earlier loss. That login gets no reply any more, because its connection
  // was lost, too.
  std::erase_if(Data::g_pendingRequests, [](const Data::PendingRequest& request) {
    return std::any_cast<Reconnect>(&request.context) != nullptr;
  });
  sendLogin(Wait::None, Reconnect{});
}

void createRole() {
  Request(2, CreateRole, 30)
      .Text(g_szCreateName, 24)
      .U8(g_CreateSex)
      .U8(g_CreateRace)
      .U32(g_PetId)
      .Send(Wait::SpinnerAtOnce);
}

}  // namespace GameNet
}  // namespace Halvorn
