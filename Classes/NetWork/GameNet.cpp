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
uint8_t g_CreateSex = 0, g_CreateRace = 0;
uint32_t g_PetId = 0;
bool g_bReconnectBlag = false;
bool g_bKicked = false;
bool g_isRoleLost = false;

namespace {

struct Network {
  Net::NetTcpUnit unit;
  CGameNetManager manager;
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

// A server that hangs up on everybody must not be stormed by everybody.
constexpr auto kBetweenReconnects = std::chrono::seconds(3);
std::chrono::steady_clock::time_point lastReconnect, lastLookForRole;
bool isFailureTold = false;  // of several attempts in a row, the first one tells

template <size_t N>
void take(char (&target)[N], const char* source) {
  if (source) appStrcpy(target, source);
}

void connect(std::string_view address, uint16_t port, bool isLoginServer, Net::NetTcpUnit::Callback callback,
             Net::NetTcpUnit::ErrorCallback errorCallback) {
  g_bReconnectBlag = g_isRoleLost = isFailureTold = false;
  Net::NetTcpUnit& unit = network->unit;
  unit.ResetConnect();  // what the former server has said last doesn't count as the next one's
  network->manager.SetIsLoginServer(isLoginServer);
  unit.InitializeIpAdderss(address, port);
  unit.SetHandshakeKey(Config::handshakeKey);
  unit.SetNetCallbackFunc(std::move(callback));
  unit.SetNetCallbackErrorFunc(std::move(errorCallback));
  unit.Start();
}

// Errors are those that kept a connection from being made, and the loss of one. A login server may hang up on players
// who take their time; only who waits for its answer has to know.

void handleLoginNetworkCallback(uint32_t kind, uint32_t, const std::string&) {
  if (kind != 1) return;
  Data::beginWaitAnew();  // the login is on its way only now
  g_uiCallbacks.sendDeviceReport();
}

void handleLoginNetworkErrorCallback(uint32_t code, const std::string&) {
  if (!Net::isLoss(code) || Data::isWaiting()) g_uiCallbacks.loginFailed(831);
  Data::endWait();
}

void handleGameNetworkCallback(uint32_t kind, uint32_t, const std::string&) {
  if (kind != 1) return;
  Logger::LogInfo("handleGameNetworkCallback_NET_ReadKey");
  isFailureTold = false;
  if (g_bReconnectBlag) {
    sendHandleGameNetwork_Reconnect();
  } else {
    g_uiCallbacks.requestRoleList();
  }
}

bool createsRole(const Data::PendingRequest& request) { return request.mainId == 2 && request.subId == 4; }

void handleGameNetworkErrorCallback(uint32_t code, const std::string& text) {
  Logger::LogError("handleGameNetworkErrorCallback[%d],[%s]", code, text.c_str());
  const auto now = std::chrono::steady_clock::now();
  if (Net::isLoss(code) && Data::g_bLoginServerHeartBeat) {
    if (g_bReconnectBlag) return;
    if (now - lastReconnect >= kBetweenReconnects) return TcpNetReconnect();
    g_bReconnectBlag = true;  // the root scene makes the next attempt
  } else if (Net::isLoss(code) && std::ranges::any_of(Data::g_pendingRequests, createsRole) &&
             now - lastLookForRole >= kBetweenReconnects) {
    // It may have been made. The account's roles say so before the player thinks of another, who would never come.
    lastLookForRole = now;
    Data::endWait();
    connectGameServer(g_ServerIndex);
    g_isRoleLost = true;
  } else if (!Net::isLoss(code) || Data::isWaiting()) {
    if (!Data::g_bLoginServerHeartBeat) Data::endWait();  // the login goes no further
    if (!g_EnterBackgroundStatus && !std::exchange(isFailureTold, true)) g_uiCallbacks.loginFailed(528);
  }
}

// Both logins to a game server have the same body.
void sendLogin(uint8_t subId, Wait wait, std::any about = {}) {
  Request(2, subId, 66)
      .Text(g_szLoginAccount, 40)
      .Bytes(g_qwRandKey, sizeof g_qwRandKey)
      .I32(Config::g_iPlatfromID)
      .U16(g_SelectedServerId)
      .U16(0)
      .U16(static_cast<uint16_t>(Config::g_iMainVersion))
      .U16(static_cast<uint16_t>(Config::g_iMajorVersion))
      .U16(static_cast<uint16_t>(Config::g_iMinorVersion))
      .U32(g_dlPlayerId)
      .Send(wait, std::move(about));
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
  g_uLoginPort = 0;
  std::from_chars(port.data(), port.data() + port.size(), g_uLoginPort);
  appMemset(g_uMD5Key, 0, sizeof g_uMD5Key);
  g_gsServerList.clear();
  g_uLoginAction = 0;
  return 0;
}

void initializeLoginInfo(const char* account) { take(g_szLoginAccount, account); }

void initializeLoginInfo(const char* account, const char* password) {
  take(g_szLoginAccount, account);
  take(g_szLoginPassword, password);
}

void initializeLoginInfo(const char* account, const char* timeStamp, const char* sign) {
  take(g_szLoginAccount, account);
  take(g_szTimeStamp, timeStamp);
  take(g_szServerSign, sign);
}

void initializeEZSidInfo(const char* session) { take(g_szEZSid, session); }

void connectLoginServer() {
  if (!network || network->unit.LeadsTo(g_szLoginIp4, g_uLoginPort)) return;
  Logger::LogNotice("asks the login server %s:%d", g_szLoginIp4, g_uLoginPort);
  Logger::LogInfo("connectLoginServer... %s:%d", g_szLoginIp4, g_uLoginPort);
  connect(g_szLoginIp4, g_uLoginPort, true, handleLoginNetworkCallback, handleLoginNetworkErrorCallback);
}

void connectGameServer(int32_t index) {
  if (!HALVORN_CHECK(index >= 0 && static_cast<size_t>(index) < g_gsServerList.size(),
                     "connectGameServer Index>= 0 && Index <g_gsServerList.size() ")) {
    return;
  }
  const _SGameServerInfo& server = g_gsServerList[index];
  const std::string host(server.host, strnlen(server.host, sizeof server.host));
  g_ServerIndex = index;
  g_SelectedServerId = server.number;
  Logger::LogInfo("RefreshActivityData... and   serverid = %d", server.number);
  g_uiCallbacks.refreshActivityData(server.number);
  Logger::LogNotice("goes to game server %d, %s:%d", server.number, host.c_str(), server.port);
  Logger::LogInfo("connectGameServer... %s:%d", host.c_str(), server.port);
  if (network) connect(host, server.port, false, handleGameNetworkCallback, handleGameNetworkErrorCallback);
}

void closeGameSocket() {
  g_bReconnectBlag = false;
  Data::endWait();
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

void TcpNetReconnect() {
  if (!network || getSocketStatus() != Net::NetTcpUnit::NS_Idle) return;
  g_bReconnectBlag = true;
  lastReconnect = std::chrono::steady_clock::now();
  network->unit.Start();
}

void loginServer() { sendLogin(29, Wait::SpinnerAtOnce); }

// The complete login, since answers and news were lost with the connection: 2/31 would bring little more than money. In
// the background: the root scene watches over the time that the answer takes.
void sendHandleGameNetwork_Reconnect() {
  // One that was cut, too, is answered no more.
  std::erase_if(Data::g_pendingRequests,
                [](const Data::PendingRequest& request) { return std::any_cast<Returns>(&request.about); });
  sendLogin(29, Wait::None, Returns{});
}

void createRole() {
  Request(2, 4, 30).Text(g_szCreateName, 24).U8(g_CreateSex).U8(g_CreateRace).U32(g_PetId).Send(Wait::SpinnerAtOnce);
}

}  // namespace GameNet
}  // namespace Halvorn
