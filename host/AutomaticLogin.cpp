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

// Splits "NAME:PASSWORD". If there is only a name, the password comes from the environment.
Credentials parseAccount(const std::string& account) {
  const size_t colon = account.find(':');
  if (colon != account.npos) return {account.substr(0, colon), account.substr(colon + 1)};
  const char* const password = std::getenv("HALVORN_PASSWORD");
  return {account, password ? password : ""};
}

void sendLogin(const Credentials& credentials) {
  Data::g_hub.isBoardSeen = true;  // so that the announcement board doesn't open by itself
  GameNet::initializeLoginInfo(credentials.name.c_str(), credentials.password.c_str());
  Game::g_RootScene->doLsLogin();
}

}  // namespace

void logInAutomatically(const std::string& account, Desktop& desktop) {
  using Clock = std::chrono::steady_clock;
  using Scene = Game::CRootScene;
  constexpr std::chrono::seconds kLongestLogin{30};
  const Credentials credentials = parseAccount(account);
  const Clock::time_point deadline = Clock::now() + kLongestLogin;

  bool isLoginSent = false;
  while (Game::g_RootScene->status() != Scene::InGame && Clock::now() < deadline) {
    if (!desktop.runFrame()) return;
    const Scene::Status status = Game::g_RootScene->status();
    const bool isWaiting = isWaitingForReply();

    // Without a connection, the reply to the login can't arrive. Then the login is sent again.
    const bool isConnectionLost = !isWaiting && GameNet::getSocketStatus() == Net::NetTcpUnit::NS_Idle;
    if (isConnectionLost || status == Scene::WaitForServerList) isLoginSent = false;

    const bool canSendLogin = status == Scene::Login && !isWaiting;
    if (canSendLogin && !isLoginSent) {
      isLoginSent = true;
      sendLogin(credentials);
    }
  }
}
