#include "Classes/Requests/Login.h"

#include <algorithm>

#include "Classes/Core/Config.h"
#include "Classes/Core/Logger.h"
#include "Classes/Core/UiCallbacks.h"
#include "Classes/NetWork/GameNet.h"
#include "Classes/NetWork/Request.h"

namespace Halvorn::GameNet {

namespace {

enum LoginRequest : uint8_t { LogIn = 6, DeviceReport = 8 };
enum RoleRequest : uint8_t { Logout = 3, RoleList = 72 };

// Widths of text fields, in bytes.
constexpr size_t kAccountField = 40, kPasswordField = 24, kDeviceField = 64;

// Returns the id of this device in messages: a prefix and the IMEI, or the MAC address if there is no IMEI.
std::string deviceId() {
  const std::string& id = Config::IMEI.empty() ? Config::MAC : Config::IMEI;
  return "and_" + id;
}

}  // namespace

// --- Logging in with an account

void sendAccountLogin(const std::string& account, const std::string& password) {
  connectLoginServer();
  g_bKicked = false;
  g_bFastRegister = account.empty();
  Request(1, LogIn, 138)
      .I32(Config::g_iPlatfromID)
      .Text(account, kAccountField)
      .Text(password, kPasswordField)
      .Text(deviceId(), kDeviceField)
      .U16(static_cast<uint16_t>(Config::g_iMainVersion))
      .U16(static_cast<uint16_t>(Config::g_iMajorVersion))
      .U16(static_cast<uint16_t>(Config::g_iMinorVersion))
      .Send(Wait::SpinnerAtOnce);
}

void sendDeviceReport() {
  // The client sends this report once the login server has sent its key. The logged text is the name of that event.
  Logger::LogInfo("handleLoginNetworkCallback_NET_ReadKey g_iPlatfromID=%d", Config::g_iPlatfromID);
  Request(1, DeviceReport, 68).I32(Config::g_iPlatfromID).Text(deviceId(), kDeviceField).Send();
}

// --- Choosing a game server

bool selectServer(uint16_t number) {
  const auto hasNumber = [=](const _SGameServerInfo& server) { return server.number == number; };
  const auto server = std::ranges::find_if(g_gsServerList, hasNumber);
  if (server == g_gsServerList.end()) return false;
  g_ServerIndex = static_cast<int32_t>(server - g_gsServerList.begin());
  return true;
}

const _SGameServerInfo* selectedServer() {
  const auto index = static_cast<size_t>(g_ServerIndex);
  return index < g_gsServerList.size() ? &g_gsServerList[index] : nullptr;
}

bool requireGameServer() {
  constexpr uint32_t kTapAgainText = 2204;
  const auto status = getSocketStatus();
  if (status == Net::NetTcpUnit::NS_Running) return true;

  g_uiCallbacks.floatingTip(kTapAgainText);
  const bool isConnecting = status != Net::NetTcpUnit::NS_Idle;
  if (!isConnecting) connectGameServer(g_ServerIndex);
  return false;
}

// --- The account's roles

void requestRoleList() {
  Request(2, RoleList, 42)
      .Text(g_szLoginAccount, kAccountField)
      .U16(static_cast<uint16_t>(Config::g_iPlatfromID))
      .Send(Wait::SpinnerAfterSecond);
}

void sendLogout() { Request(2, Logout).Send(); }

}  // namespace Halvorn::GameNet
