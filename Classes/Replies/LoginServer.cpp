#include <algorithm>
#include <cstring>
#include <string>
#include <utility>

#include "Classes/Base/ConvenientUILayer.h"
#include "Classes/Base/RootScene.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Base/WaitLayer.h"
#include "Classes/Core/LastLogin.h"
#include "Classes/Core/Logger.h"
#include "Classes/Core/Memory.h"
#include "Classes/NetWork/GameNet.h"
#include "Classes/NetWork/WaitState.h"
#include "Classes/Replies/Messages.h"
#include "Classes/Requests/Login.h"
#include "Classes/UI/Login/LoginLayer.h"
#include "engine/Settings.h"
#include "sdk/Analytics.h"

// Replies of the login server: main id 1.
//
// A player who types neither a name nor a password gets a *generated account*: the login server chooses its name, which
// is also its password.
namespace Halvorn::GameNet {

namespace {

namespace texts {
constexpr uint32_t typePassword = 229, wrongPassword = 230, noAccountOrServer = 246, accountNotSaved = 1998,
                   generatedAccount = 2203;
}

// --- The list of game servers ---

// Selects the last server of the list, which is the newest one.
void selectNewestServer() { g_ServerIndex = static_cast<int32_t>(g_gsServerList.size()) - 1; }

// Reads the accounts that have logged in on this device. If the client remembers no accounts, for example after a new
// installation, it now remembers these.
void readAccountsOfDevice(Net::Reader& in) {
  constexpr size_t kAccountRecord = 68;
  const uint32_t count = in.U32();
  Logger::LogInfo("wAccountNum=%u", count);

  if (lastLoginInfo.empty()) {
    for (uint32_t i = 0; i < count && in.Left() >= kAccountRecord; ++i) {
      _SLastLoginInfo& login = lastLoginInfo.emplace_back();
      appStrcpy(login.account, in.Text(sizeof login.account).c_str());
      appStrcpy(login.password, in.Text(sizeof login.password).c_str());
      login.server.number = in.U16();
      in.Skip(2);
    }
  }
  if (count > 0) g_bFirstLogin = false;
  Data::g_lastLoginServerNum = static_cast<uint8_t>(std::min<size_t>(lastLoginInfo.size(), 255));
}

void Recv_NLL_Server_List(Net::Reader& in) {
  const uint16_t serverCount = in.U16();
  in.Skip(2);
  if (serverCount == 0) {
    showTip(texts::noAccountOrServer);
    closeGameSocket();
    return;
  }

  const uint16_t selectedNumber = selectedServer() ? selectedServer()->number : 0;
  g_gsServerList = in.Records<_SGameServerInfo>(serverCount);
  for (_SGameServerInfo& server : g_gsServerList) {
    server.host[sizeof server.host - 1] = '\0';
    server.name[sizeof server.name - 1] = '\0';
  }
  g_uLoginAction = 3;

  // The client may have sent a login request in the meantime. This list doesn't show that the server has received it.
  Data::g_isServerThere = false;

  readAccountsOfDevice(in);

  // The player may have selected a server in an earlier list. Otherwise, the server of his last login is selected.
  const uint16_t lastNumber = lastLoginInfo.empty() ? 0 : lastLoginInfo.front().server.number;
  if (!selectServer(selectedNumber) && !selectServer(lastNumber)) selectNewestServer();
}

// --- The login ---

void enterGameServer() {
  Game::g_RootScene->doDownloadNoticeIni();
  connectGameServer(g_ServerIndex);
}

// Shows the name of a generated account in a confirmation box, because the player needs it to log in on other devices.
// If he can't close the box, because the game ends before, it opens again at his next login on this device.
void showGeneratedAccount(const std::string& account, bool isNew, bool isSaved) {
  constexpr const char* kIsUnread = "madeUpAccountUnread";  // name of the setting
  const auto setUnread = [](bool isUnread) {
    engine::settings::set(kIsUnread, isUnread);
    engine::settings::save();
  };

  if (isNew) {
    setUnread(true);
  } else {
    const bool isGenerated = account == g_szLoginPassword;
    const bool isUnread = engine::settings::integer(kIsUnread) != 0;
    if (!isGenerated || !isUnread) return;
  }
  showConfirmationBox({.text = gameText(isSaved ? texts::generatedAccount : texts::accountNotSaved, account),
                       .closed = [setUnread] { setUnread(false); }});
}

// Remembers the account on this device, together with its server.
void rememberLogin(const std::string& account, const std::string& nickname, bool isNewGeneratedAccount) {
  _SLastLoginInfo login{};
  appStrcpy(login.account, account.c_str());
  appStrcpy(login.password, g_szLoginPassword);
  appStrcpy(login.nickname, nickname.c_str());
  if (selectedServer()) login.server = *selectedServer();
  addLastLoginInfo(login);
  g_AccountIndex = 0;

  const bool isSaved = WriteLastLoginFile();
  if (isSaved) readLastLoginInfo();
  showGeneratedAccount(account, isNewGeneratedAccount, isSaved);
}

// Shows that the password was wrong.
//
// The page for known players doesn't ask for a password. If the device no longer has the password of the account, the
// client uses the account's name, which is right only for generated accounts. In this case, the function opens the
// login page, where the player can type his password.
void handleWrongPassword() {
  const bool wasNameUsedAsPassword = std::string(g_szLoginPassword) == g_szLoginAccount;
  const bool isOnPageForKnownPlayers = Game::shownInterface() == Page::ReturningLogin;
  if (!wasNameUsedAsPassword || !isOnPageForKnownPlayers) return showTip(texts::wrongPassword);

  openPage<CLoginLayer>(g_szLoginAccount);
  showTip(texts::typePassword);
}

// Handles the result of a login. If the server has accepted the account, connects to the game server.
void Recv_NLL_Login_Merge(Net::Reader& in) {
  enum Result : uint32_t { Accepted = 0, WrongPassword = 1 };  // all other results are refusals, too
  const uint32_t result = in.U32();
  const uint64_t sessionKey = in.U64();
  const bool hasAccount = in.U16() != 0;
  const std::string account = in.Text(sizeof g_szLoginAccount);
  const std::string nickname = in.Text(sizeof g_szNickName);

  if (result == WrongPassword) return handleWrongPassword();
  if (!hasAccount) {
    showTip(texts::noAccountOrServer);
    closeGameSocket();
    return;
  }

  Logger::LogInfo("Recv_NLL_Login_Merge() start!");
  const bool isNewGeneratedAccount = std::exchange(g_bFastRegister, false);
  if (isNewGeneratedAccount) {
    selectNewestServer();
    appStrcpy(g_szLoginPassword, account.c_str());
  }
  rememberLogin(account, nickname, isNewGeneratedAccount);
  if (result != Accepted) return showTip(texts::wrongPassword);

  const _SGameServerInfo* server = selectedServer();
  if (!server) return showTip(texts::noAccountOrServer);
  g_TDAccountId = formatText("%s:%d-%s", server->host, server->port, account);
  analytics::account({.id = g_TDAccountId, .server = server->name});

  std::memcpy(g_qwRandKey, &sessionKey, sizeof sessionKey);
  appStrcpy(g_szLoginAccount, account.c_str());
  appStrcpy(g_szNickName, nickname.c_str());
  g_pLoginFlag = true;
  enterGameServer();
}

// Handles the older form of the result. It contains neither the account nor its nickname.
void Recv_NLL_Login(Net::Reader& in) {
  Logger::LogInfo("Recv_NLL_Login() start!");
  const bool isRefused = in.U8() != 0;
  const uint64_t key = in.U64();
  std::memcpy(g_uMD5Key, &key, sizeof key);
  if (isRefused) return showTip(texts::wrongPassword);
  enterGameServer();
}

// The client doesn't use these messages.
constexpr Handler Recv_NLL_NONE = ignore;
constexpr Handler Recv_NLL_Logout = ignore;
constexpr Handler Recv_NLL_Version = ignore;
constexpr Handler Recv_NLL_Sort = ignore;
constexpr Handler Recv_NLL_Timeout = ignore;
constexpr Handler Recv_NLL_Update_Req = ignore;

}  // namespace

void initialize_NMT_LS_Login(MessageTable& table) {
  table.Register(0, Recv_NLL_NONE);
  table.Register(1, Recv_NLL_Login, {6});
  table.Register(2, Recv_NLL_Logout);
  table.Register(3, Recv_NLL_Version);
  table.Register(4, Recv_NLL_Sort);
  table.Register(5, Recv_NLL_Timeout);
  table.Register(6, Recv_NLL_Login_Merge);
  table.Register(7, Recv_NLL_Update_Req);
  table.Register(8, Recv_NLL_Server_List);
}

}  // namespace Halvorn::GameNet
