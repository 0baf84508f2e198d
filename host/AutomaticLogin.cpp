#include "host/AutomaticLogin.h"

#include <chrono>
#include <cstdlib>

#include "Classes/Base/RootScene.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/GameLogic/State/Hub.h"
#include "Classes/NetWork/GameNet.h"

using namespace Halvorn;

namespace {

struct Credentials {
  std::string name;
  std::string password;
};

// Splits "NAME:PASSWORD". If there is only a name, reads the password from the environment variable HALVORN_PASSWORD.
Credentials parseAccount(const std::string& account) {
  const size_t colon = account.find(':');
  if (colon != account.npos) return {account.substr(0, colon), account.substr(colon + 1)};
  const char* const password = std::getenv("HALVORN_PASSWORD");
  return {account, password ? password : ""};
}

void sendLogin(const Credentials& credentials) {
  Data::g_hub.isBoardSeen = true;  // keeps the announcement board closed in the hub
  GameNet::initializeLoginInfo(credentials.name.c_str(), credentials.password.c_str());
  Game::g_RootScene->doLsLogin();
}

}  // namespace

void logInAutomatically(const std::string& account, Desktop& desktop) {
  using Clock = std::chrono::steady_clock;
  using Game::CRootScene;
  constexpr std::chrono::seconds kLongestLogin{30};
  const Credentials credentials = parseAccount(account);
  const Clock::time_point deadline = Clock::now() + kLongestLogin;

  bool isLoginSent = false;
  while (Game::g_RootScene->status() != CRootScene::InGame && Clock::now() < deadline) {
    if (!desktop.runFrame()) return;
    const CRootScene::Status status = Game::g_RootScene->status();
    const bool isReplyPending = isWaitingForReply();

    // The login has to be sent again if its reply can't arrive any more: because the connection is lost, or because the
    // game has closed the login page.
    const bool isConnectionLost = !isReplyPending && GameNet::getSocketStatus() == Net::NetTcpUnit::NS_Idle;
    const bool isLoginPageClosed = status == CRootScene::WaitForServerList;
    if (isConnectionLost || isLoginPageClosed) isLoginSent = false;

    const bool canSendLogin = status == CRootScene::Login && !isReplyPending;
    if (canSendLogin && !isLoginSent) {
      isLoginSent = true;
      sendLogin(credentials);
    }
  }
}
