#include "app/Game.h"

#include "Classes/Base/Guide.h"
#include "Classes/Base/RootScene.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Base/Screens.h"
#include "Classes/Base/Sound.h"
#include "Classes/Base/WaitLayer.h"
#include "Classes/Core/Config.h"
#include "Classes/Core/LastLogin.h"
#include "Classes/Core/LocalFiles.h"
#include "Classes/Core/Logger.h"
#include "Classes/Core/Strings.h"
#include "Classes/GameLogic/Net/Messages.h"
#include "Classes/GameLogic/Upward.h"
#include "Classes/NetWork/GameNet.h"
#include "Classes/NetWork/WaitState.h"
#include "app/Platform.h"
#include "engine/Audio.h"
#include "engine/Device.h"
#include "engine/Director.h"
#include "engine/Settings.h"
#include "sdk/Analytics.h"
#include "vmlib/Protection.h"
#include "vmlib/ResDownload.h"
#include "vmlib/Util.h"

namespace Halvorn {
namespace {

constexpr double kLongestBackground = 599;  // seconds, after which the server has forgotten the player
constexpr uint32_t kNoSpace = 1331;

void initializeRootPath() {
  using namespace Platform;
  g_RootWritePath = engine::files::writablePath();
  const bool external = callInt("getSdcardType", "()I") == 1;
  g_RootSdcardPath = external ? callText("GetGamePathInSdcard", "()Ljava/lang/String;") : g_RootWritePath;
  g_RootFullPath = g_RootSdcardPath + "Res/";
  Config::g_Version = callText("getAppVersion", "()Ljava/lang/String;");
}

void connectResources() {
  VM::Util::connectToEngine();
  VM::Util::enableLog(true);
  // The list of resources may be protected, and it is read before the configuration can be updated.
  Config::initializeLocalization();
  VM::Util::setProtectionKeys(Config::resourceScramblerKey, Config::resourceCipherKey);
  VM::ResDownload::Inst()->setResUpdate(VM::ResUpdate::Inst());
  VM::ResDownload::Inst()->setNotifyCallback([](int code) {
    if (code == VM::NotifyNoSpace) tip(kNoSpace);
  });
  VM::Util::setResPath(Platform::g_RootFullPath);
  VM::ResUpdate::Inst()->setResPath(Platform::g_RootFullPath);
  Config::g_iResVersion = VM::ResUpdate::Inst()->getResVersion();
}

// What the lower layers have to say to the screens.
void connectLayers() {
  Data::g_Upward.floatingTip = [](uint32_t text) { tip(text); };
  GameNet::g_Upward.floatingTip = [](uint32_t text) {
    g_pLoginFlag = false;  // no connection: the login goes no further
    tip(text);
  };
  Data::g_Upward.bagChanged = [] { Game::g_RootScene->UpDateMainBottomLayer(); };
  Data::g_Upward.equipGained = [](const Data::CEquip& piece) { Game::g_RootScene->UpdateBlink(piece); };
  Data::g_Upward.connectionLost = [] {
    Game::g_RootScene->SetLoginStatus(1);
    if (g_pWaitLayer) g_pWaitLayer->freeTouches();
  };
  Data::g_Upward.guideAdvanced = [] { guideTo(g_GuideId); };
  Data::g_Upward.reportEvent = analytics::event;
  Data::g_Upward.reportPurchase = analytics::purchase;
  Data::g_Upward.reportItemUse = analytics::itemUse;
  engine::setLayoutTexts([](int id) { return std::string(GameString(static_cast<uint32_t>(id))); });
}

}  // namespace

bool GameApplication::start() {
  started_ = true;
  initializeRootPath();
  Logger::initializeLogger();
  Logger::LogTrace("----Game Begin----");
  g_CharBufer.initialize();
  connectResources();

  GameNet::initializeGameNetwork();
  GameNet::initializeMessages();
  Screens::registerAll();
  connectLayers();
  Game::g_RootScene = Game::CRootScene::sharedRootScene();
  Game::g_RootScene->initializeAll();
  engine::director().runScene(engine::Ref<engine::Node>(Game::g_RootScene));
  Game::ReadSidTzoFromFile();

  initializeGameString();
  Config::IMEI = Platform::callText("getIMEI", "()Ljava/lang/String;");
  Config::MAC = Platform::callText("getMacAddress", "()Ljava/lang/String;");
  readLastLoginInfo();
  loadLocalFlag();
  GameNet::LoadLoginServerInfo();
  Game::g_RootScene->InitializeGameStatus();
  return true;
}

GameApplication::~GameApplication() {
  if (!started_) return;
  engine::director().runScene(nullptr);
  GameNet::uninitializeGameNetwork();
  VM::ResDownload::release();
  VM::ResUpdate::release();
  engine::audio::close();
  Logger::uninitializeLogger();
}

void GameApplication::pause() {
  engine::director().stop();
  engine::audio::pauseMusic();
  g_EnterBackgroundStatus = 1;
  leftAt_ = engine::wallClock();
  engine::director().textures().dropUnused();
  engine::settings::save();
}

void GameApplication::resume() {
  if (g_EnterBackgroundStatus) {
    g_EnterBackgroundStatus = 0;
    const bool tooLong = engine::wallClock() - leftAt_ > kLongestBackground;
    // While the game still starts there is no login to repeat, and nothing of the start may be skipped.
    const bool loggedIn = Game::g_RootScene->status() >= Game::CRootScene::Login;
    if (loggedIn && (tooLong || GameNet::checkGameNetworkStatus() != 0)) Game::g_RootScene->SetLoginStatus(1);
  }
  engine::director().start();
  if (Sound::g_bMusicVolumeValid) engine::audio::resumeMusic();
}

bool GameApplication::isWaitingForServer() const { return Data::g_Loading != 0 || g_pLoginFlag; }

}  // namespace Halvorn
