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

// The text between the third and the fourth quotation mark, without commas: {"key":"value"}.
std::string firstValue(const std::string& json) {
  size_t begin = 0;
  for (int mark = 0; mark < 3; ++mark) {
    begin = json.find('"', begin);
    if (begin++ == json.npos) return "";
  }
  std::string value = json.substr(begin, json.find('"', begin) - begin);
  std::erase(value, ',');
  return value;
}

}  // namespace

using engine::runOnMain;

void setJniClassName(const std::string& name) {
  runOnMain([=] { Config::JNI_CLASSNAME = name; });
}
void setVoPath(const std::string& path) {
  runOnMain([=] { Config::VoPath = path; });
}
void getVerFromDB(int32_t version) {
  runOnMain([=] { Config::g_iDBVersion = version; });
}

void loginCallback(const std::string& userId, const std::string& token) {
  runOnMain([=] {
    engine::note("------- ThirdPartyImpl::loginCallback");
    if (g_pLoginAginLayer) g_pLoginAginLayer->login(token, userId);
  });
}
void logoutCallback() {
  runOnMain([] {
    // The game's start goes on: it leads to the login, or to a newer app that it asks for.
    if (!Game::g_RootScene || Game::g_RootScene->status() < Game::CRootScene::Login) return;
    GameNet::sendLogout();
    Game::g_RootScene->Logout();
  });
}
void alertTipForMessenger() {
  runOnMain([] {
    if (g_pLoginAginLayer) g_pLoginAginLayer->alertTipForMessenger();
  });
}

void startGame(const std::string& loginData, const std::string& account, const std::string& timeStamp) {
  runOnMain([=] {
    GameNet::initializeLoginInfo(account.c_str(), timeStamp.c_str(), firstValue(loginData).c_str());
    GameNet::connectLoginServer();
  });
}

void pauseMusic() { runOnMain(engine::audio::pauseMusic); }
void openLumoGlintExchangeLayer() {
  runOnMain([] {
    if (g_pMainLayer) g_pMainLayer->OpenLumoGlintExchangeLayer();
  });
}
void exitApp() {
  runOnMain([] {
    engine::note("exitApp");
    engine::director().end();
  });
}

int32_t getLumoMoney() { return static_cast<int32_t>(Data::g_player.glint); }

}  // namespace Halvorn::EntryPoints
