#include "app/EntryPoints.h"

#include "Classes/Base/RootScene.h"
#include "Classes/Core/Config.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/NetWork/GameNet.h"
#include "Classes/Requests/Login.h"
#include "Classes/UI/Hub/MainLayer.h"
#include "Classes/UI/Login/LoginAginLayer.h"
#include "engine/Audio.h"
#include "engine/Director.h"
#include "engine/Log.h"
#include "engine/MainQueue.h"

namespace Halvorn::EntryPoints {
namespace {

// Returns the first value of a JSON object such as {"key":"value"}. Removes commas from the value. Returns "" if the
// object has no value, or if the value isn't a text.
std::string firstValueOf(const std::string& json) {
  constexpr int kQuotesBeforeValue = 3;  // two around the key, and the opening one of the value
  size_t begin = 0;
  for (int i = 0; i < kQuotesBeforeValue; ++i) {
    const size_t quote = json.find('"', begin);
    if (quote == json.npos) return "";
    begin = quote + 1;
  }

  const size_t end = json.find('"', begin);  // npos if the text is cut off
  std::string value = json.substr(begin, end - begin);
  std::erase(value, ',');
  return value;
}

}  // namespace

using engine::runOnMain;

// --- Settings ---

void setJniClassName(const std::string& name) {
  runOnMain([=] { Config::JNI_CLASSNAME = name; });
}

void setVoPath(const std::string& path) {
  runOnMain([=] { Config::VoPath = path; });
}

void setSavedResourceVersion(int32_t version) {
  runOnMain([=] { Config::g_iDBVersion = version; });
}

// --- Results from the publisher's SDK ---

void startGame(const std::string& loginData, const std::string& account, const std::string& timeStamp) {
  runOnMain([=] {
    const std::string signature = firstValueOf(loginData);
    GameNet::initializeLoginInfo(account.c_str(), timeStamp.c_str(), signature.c_str());
    GameNet::connectLoginServer();
  });
}

void loginCallback(const std::string& userId, const std::string& token) {
  runOnMain([=] {
    engine::note("------- ThirdPartyImpl::loginCallback");
    if (g_pLoginAginLayer) g_pLoginAginLayer->login(token, userId);
  });
}

void logoutCallback() {
  runOnMain([] {
    // Until the login page opens, nobody is logged in, and a logout would disturb the start of the game. For example,
    // it would close the page that offers a newer version of the app.
    const auto* root = Game::g_RootScene;
    const bool hasLoginPageOpened = root && root->status() >= Game::CRootScene::Login;
    if (!hasLoginPageOpened) return;

    GameNet::sendLogout();
    Game::g_RootScene->Logout();
  });
}

void alertTipForMessenger() {
  runOnMain([] {
    if (g_pLoginAginLayer) g_pLoginAginLayer->alertTipForMessenger();
  });
}

// --- Others ---

void pauseMusic() { runOnMain(engine::audio::pauseMusic); }

void exitApp() {
  runOnMain([] {
    engine::note("exitApp");
    engine::director().end();
  });
}

void openLumoGlintExchangeLayer() {
  runOnMain([] {
    if (g_pMainLayer) g_pMainLayer->OpenLumoGlintExchangeLayer();
  });
}

int32_t getLumoMoney() { return static_cast<int32_t>(Data::g_player.glint); }

}  // namespace Halvorn::EntryPoints
