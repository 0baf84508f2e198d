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

// Messages from the login server: main id 1.
//
// A player who types neither a name nor a password gets a *generated account*: the login server chooses its name. The
// password of such an account is the same as its name, which is true for no other account.
namespace Halvorn::GameNet {

namespace {

namespace texts {
constexpr uint32_t typePassword = 229, wrongPassword = 230, noAccountOrServer = 246, accountNotSaved = 1998,
                   generatedAccount = 2203;
}

// --- The list of game servers ---

// Selects the newest server, which is the last one in the list.
void selectNewestServer() { g_ServerIndex = static_cast<int32_t>(g_gsServerList.size()) - 1; }

// Reads the list of the accounts that have logged in on this device. The client adopts this list only if its own one is
// empty, for example after a new installation.
void readAccountsOfDevice(Net::Reader& in) {
  constexpr size_t kBytesPerAccount = 68;
  const uint32_t count = in.U32();
  Logger::LogInfo("wAccountNum=%u", count);

  if (lastLoginInfo.empty()) {
    for (uint32_t i = 0; i < count && in.BytesLeft() >= kBytesPerAccount; ++i) {
      _SLastLoginInfo& login = lastLoginInfo.emplace_back();
      appStrcpy(login.account, in.Text(sizeof login.account).c_str());
      appStrcpy(login.password, in.Text(sizeof login.password).c_str());
      login.server.number = in.U16();
      in.Skip(2);  // unused
    }
  }
  if (count > 0) g_bFirstLogin = false;
  Data::g_lastLoginServerNum = static_cast<uint8_t>(std::min<size_t>(lastLoginInfo.size(), UINT8_MAX));
}

// Handles the list of game servers, and the list of the accounts that have logged in on this device.
void Recv_NLL_Server_List(Net::Reader& in) {
  constexpr uint16_t kServerListReceived = 3;
  const uint16_t serverCount = in.U16();
  in.Skip(2);  // unused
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
  g_uLoginAction = kServerListReceived;

  // Each message sets this flag, because it shows that the server still responds. But the player may have sent his
  // login since the client requested this list. The list doesn't show that the server responds to the login.
  Data::g_isServerResponding = false;

  readAccountsOfDevice(in);

  // If the player has already selected a server in an earlier list, it stays selected. Otherwise, the client selects
  // the server of the last login, or the newest one if there was no login.
  const uint16_t lastNumber = lastLoginInfo.empty() ? 0 : lastLoginInfo.front().server.number;
  if (!selectServer(selectedNumber) && !selectServer(lastNumber)) selectNewestServer();
}

// --- The login ---

void connectToSelectedServer() {
  Game::g_RootScene->doDownloadNoticeIni();
  connectGameServer(g_ServerIndex);
}

// Shows a box with the name of a generated account, because the player needs this name to log in on other devices. The
// box opens when the account is new. If the game ends before the player has closed the box, it opens again at his next
// login. `isSaved` says whether this device has saved the account, and decides the text of the box.
void showGeneratedAccount(const std::string& account, bool isNew, bool isSaved) {
  constexpr const char* kUnreadSetting = "madeUpAccountUnread";
  const auto setUnread = [](bool isUnread) {
    engine::settings::set(kUnreadSetting, isUnread);
    engine::settings::save();
  };

  if (isNew) {
    setUnread(true);
  } else {
    const bool isGenerated = account == g_szLoginPassword;  // their name is their password
    const bool isUnread = engine::settings::integer(kUnreadSetting) != 0;
    if (!isGenerated || !isUnread) return;
  }
  showConfirmationBox({.text = gameText(isSaved ? texts::generatedAccount : texts::accountNotSaved, account),
                       .onClosed = [setUnread] { setUnread(false); }});
}

// Saves the account on this device, together with the selected server. Returns false if the account can't be saved.
bool saveLogin(const std::string& account, const std::string& nickname) {
  _SLastLoginInfo login{};
  appStrcpy(login.account, account.c_str());
  appStrcpy(login.password, g_szLoginPassword);
  appStrcpy(login.nickname, nickname.c_str());
  if (selectedServer()) login.server = *selectedServer();
  addLastLoginInfo(login);
  g_AccountIndex = 0;

  const bool isSaved = WriteLastLoginFile();
  if (isSaved) readLastLoginInfo();  // makes this account the current one
  return isSaved;
}

// Tells the player that the password was wrong. If he hasn't typed a password, opens the page where he can type it.
//
// On the page for returning players, he only chooses an account, and the client uses the saved password. If the device
// no longer has it, the client tries the account's name as the password. This is right for generated accounts, but
// others need the password from the player.
void handleWrongPassword() {
  const bool wasNameTried = std::string(g_szLoginPassword) == g_szLoginAccount;
  const bool hasOnlyChosenAccount = Game::shownPageId() == Page::ReturningLogin;
  const bool isPasswordUnknown = wasNameTried && hasOnlyChosenAccount;
  if (!isPasswordUnknown) return showTip(texts::wrongPassword);

  openPage<CLoginLayer>(g_szLoginAccount);
  showTip(texts::typePassword);
}

// Continues the login after the login server has accepted the account: stores the data that the game server needs, and
// connects to the selected game server.
void enterGame(const std::string& account, const std::string& nickname, uint64_t sessionKey) {
  const _SGameServerInfo* server = selectedServer();
  if (!server) return showTip(texts::noAccountOrServer);
  g_TDAccountId = formatText("%s:%d-%s", server->host, server->port, account);
  analytics::reportAccount({.id = g_TDAccountId, .server = server->name});

  std::memcpy(g_qwRandKey, &sessionKey, sizeof sessionKey);
  appStrcpy(g_szLoginAccount, account.c_str());
  appStrcpy(g_szNickName, nickname.c_str());
  g_pLoginFlag = true;  // the login goes on
  connectToSelectedServer();
}

// Handles the reply to a login. If the player has a new generated account, the server has chosen its name.
void Recv_NLL_Login_Merge(Net::Reader& in) {
  enum Result : uint32_t { Accepted = 0, WrongPassword = 1 };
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
    appStrcpy(g_szLoginPassword, account.c_str());  // the same as the name
  }
  const bool isSaved = saveLogin(account, nickname);
  showGeneratedAccount(account, isNewGeneratedAccount, isSaved);

  // Any other result is a refusal for an unknown reason. Unlike after a wrong password, the client has saved the
  // account.
  if (result != Accepted) return showTip(texts::wrongPassword);
  enterGame(account, nickname, sessionKey);
}

// Handles an older form of the reply to a login, which contains neither the account nor its nickname.
void Recv_NLL_Login(Net::Reader& in) {
  Logger::LogInfo("Recv_NLL_Login() start!");
  const bool isRefused = in.U8() != 0;
  const uint64_t key = in.U64();
  std::memcpy(g_uMD5Key, &key, sizeof key);
  if (isRefused) return showTip(texts::wrongPassword);
  connectToSelectedServer();
}

// Messages that the client doesn't use.
constexpr Handler Recv_NLL_NONE = ignore;
constexpr Handler Recv_NLL_Logout = ignore;
constexpr Handler Recv_NLL_Version = ignore;
constexpr Handler Recv_NLL_Sort = ignore;
constexpr Handler Recv_NLL_Timeout = ignore;
constexpr Handler Recv_NLL_Update_Req = ignore;

}  // namespace

void initialize_NMT_LS_Login(MessageTable& table) {
  // The reply to a login has the sub id of its request (6). In an older form, it has sub id 1.
  constexpr uint8_t kLogin = 6;

  table.Register(0, Recv_NLL_NONE);
  table.Register(1, Recv_NLL_Login, {kLogin});
  table.Register(2, Recv_NLL_Logout);
  table.Register(3, Recv_NLL_Version);
  table.Register(4, Recv_NLL_Sort);
  table.Register(5, Recv_NLL_Timeout);
  table.Register(6, Recv_NLL_Login_Merge);
  table.Register(7, Recv_NLL_Update_Req);
  table.Register(8, Recv_NLL_Server_List);
}

}  // namespace Halvorn::GameNet
