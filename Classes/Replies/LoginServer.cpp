#include <algorithm>
#include <cstring>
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

namespace Halvorn::GameNet {

namespace {

namespace texts {
constexpr uint32_t typePassword = 229, refused = 230, noAccountOrServer = 246, writeItDown = 1998, madeUp = 2203;
}

void selectNewestServer() { g_ServerIndex = static_cast<int32_t>(g_gsServerList.size()) - 1; }

// The accounts that this device has used, for one that has forgotten them.
void readKnownAccounts(Net::Reader& in) {
  constexpr size_t kRecord = 68;
  const uint32_t count = in.U32();
  Logger::LogInfo("wAccountNum=%u", count);
  if (lastLoginInfo.empty()) {
    for (uint32_t i = 0; i < count && in.BytesLeft() >= kRecord; ++i) {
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
  const uint16_t count = in.U16();
  in.Skip(2);
  if (count == 0) {
    showTip(texts::noAccountOrServer);
    closeGameSocket();
    return;
  }
  const uint16_t selected = selectedServer() ? selectedServer()->number : 0;
  g_gsServerList = in.Records<_SGameServerInfo>(count);
  for (_SGameServerInfo& server : g_gsServerList) {
    server.host[sizeof server.host - 1] = server.name[sizeof server.name - 1] = '\0';
  }
  g_uLoginAction = 3;
  Data::g_isServerResponding = false;  // it says nothing of a login that is on its way
  readKnownAccounts(in);
  // The player may have chosen one already, when the list comes anew.
  const uint16_t last = lastLoginInfo.empty() ? 0 : lastLoginInfo.front().server.number;
  if (!selectServer(selected) && !selectServer(last)) selectNewestServer();
}

void enterServer() {
  Game::g_RootScene->doDownloadNoticeIni();
  connectGameServer(g_ServerIndex);
}

// The password of a made-up account is told here only, and the next device asks for it. Whoever is interrupted reads it
// with his next login on this one. That it is unread is all that is kept: only such accounts have their name as
// password.
void tellMadeUpAccount(const std::string& account, bool isNew, bool isKept) {
  constexpr const char* kIsUnread = "madeUpAccountUnread";
  const auto setUnread = [](bool isUnread) {
    engine::settings::set(kIsUnread, isUnread);
    engine::settings::save();
  };
  if (isNew) setUnread(true);
  if (!isNew && (account != g_szLoginPassword || !engine::settings::integer(kIsUnread))) return;
  showConfirmationBox({.text = gameText(isKept ? texts::madeUp : texts::writeItDown, account),
                       .onClosed = [setUnread] { setUnread(false); }});
}

void rememberLogin(const std::string& account, const std::string& nickname, bool isMadeUp) {
  _SLastLoginInfo login{};
  appStrcpy(login.account, account.c_str());
  appStrcpy(login.password, g_szLoginPassword);
  appStrcpy(login.nickname, nickname.c_str());
  if (selectedServer()) login.server = *selectedServer();
  addLastLoginInfo(login);
  g_AccountIndex = 0;
  const bool isKept = WriteLastLoginFile();
  if (isKept) readLastLoginInfo();
  tellMadeUpAccount(account, isMadeUp, isKept);
}

void tellRefusal() {
  // Only made-up accounts have their name as password. Who has typed another one is asked for it, where the device has
  // not kept it.
  const bool isGuess = std::string(g_szLoginPassword) == g_szLoginAccount;
  if (!isGuess || Game::shownPageId() != Page::ReturningLogin) return showTip(texts::refused);
  openPage<CLoginLayer>(g_szLoginAccount);
  showTip(texts::typePassword);
}

// The account is accepted: on to the game server.
void Recv_NLL_Login_Merge(Net::Reader& in) {
  const uint32_t result = in.U32();
  const uint64_t key = in.U64();
  const bool hasAccount = in.U16() != 0;
  const std::string account = in.Text(40), nickname = in.Text(25);
  if (result == 1) return tellRefusal();
  if (!hasAccount) {
    showTip(texts::noAccountOrServer);
    closeGameSocket();
    return;
  }
  Logger::LogInfo("Recv_NLL_Login_Merge() start!");
  const bool isMadeUp = std::exchange(g_bFastRegister, false);
  if (isMadeUp) {
    selectNewestServer();
    appStrcpy(g_szLoginPassword, account.c_str());
  }
  rememberLogin(account, nickname, isMadeUp);
  if (result != 0) return showTip(texts::refused);

  const _SGameServerInfo* server = selectedServer();
  if (!server) return showTip(texts::noAccountOrServer);
  g_TDAccountId = formatText("%s:%d-%s", server->host, server->port, account);
  analytics::reportAccount({.id = g_TDAccountId, .server = server->name});
  std::memcpy(g_qwRandKey, &key, sizeof key);
  appStrcpy(g_szLoginAccount, account.c_str());
  appStrcpy(g_szNickName, nickname.c_str());
  g_pLoginFlag = true;
  enterServer();
}

// The older form of the same.
void Recv_NLL_Login(Net::Reader& in) {
  Logger::LogInfo("Recv_NLL_Login() start!");
  const bool refused = in.U8() != 0;
  const uint64_t key = in.U64();
  std::memcpy(g_uMD5Key, &key, sizeof key);
  if (refused) return showTip(texts::refused);
  enterServer();
}

}  // namespace

constexpr Handler Recv_NLL_NONE = ignore, Recv_NLL_Logout = ignore, Recv_NLL_Version = ignore, Recv_NLL_Sort = ignore,
                  Recv_NLL_Timeout = ignore, Recv_NLL_Update_Req = ignore;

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
