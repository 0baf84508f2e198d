#include "app/Game.h"

#include <memory>

#include "Classes/Base/ActionFactory.h"
#include "Classes/Base/Chat.h"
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
#include "Classes/Core/UiCallbacks.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/ClientState.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Guide.h"
#include "Classes/NetWork/GameNet.h"
#include "Classes/NetWork/GameNetManager.h"
#include "Classes/NetWork/WaitState.h"
#include "Classes/Replies/Messages.h"
#include "Classes/Requests/Login.h"
#include "Classes/Requests/WorldBoss.h"
#include "Classes/UI/Battle/BattleLayer.h"
#include "app/OnScreenKeyboard.h"
#include "engine/Audio.h"
#include "engine/Device.h"
#include "engine/Director.h"
#include "engine/Http.h"
#include "engine/MainQueue.h"
#include "engine/ScreenKeyboard.h"
#include "engine/Settings.h"
#include "sdk/Analytics.h"
#include "sdk/Platform.h"
#include "sdk/Voice.h"
#include "vmlib/Protection.h"
#include "vmlib/ResDownload.h"
#include "vmlib/Util.h"

namespace Halvorn {
namespace {

// --- Steps of the start ---

void openLog() {
  constexpr int kSourceRevision = 2151;
  Logger::setFolder(Platform::g_RootSdcardPath);
  const bool isDetailed = Platform::call<int32_t>("wantsDetailedLog") != 0;
  Logger::setDetailed(isDetailed);
  Logger::initializeLogger();
  Logger::LogTrace("----Game[SVN-%d] Begin----", kSourceRevision);
}

// Sets the functions through which the network, the model and the engine call the screens.
void connectLayers() {
  g_uiCallbacks.floatingTip = [](uint32_t text) { showTip(text); };
  g_uiCallbacks.loginFailed = [](uint32_t text) {
    g_pLoginFlag = false;  // no login is in progress any more
    showTip(text);
  };
  g_uiCallbacks.refreshActivityData = [](uint16_t server) {
    constexpr bool kAsTextFiles = true;
    tables().RefreshActivityData(server, kAsTextFiles);
  };
  g_uiCallbacks.sendDeviceReport = GameNet::sendDeviceReport;
  g_uiCallbacks.requestRoleList = GameNet::requestRoleList;
  g_uiCallbacks.bagChanged = [] { Game::g_RootScene->UpDateMainBottomLayer(); };
  g_uiCallbacks.connectionLost = [] {
    Game::g_RootScene->beginRelogin();
    if (g_pWaitLayer) g_pWaitLayer->unblockTouches();
  };
  g_uiCallbacks.guideAdvanced = [] { startGuideStep(g_guide.GuideId); };

  engine::keyboard::setScreenKeyboard(showOnScreenKeyboard);
  engine::setLayoutTexts([](int id) { return std::string(GameString(static_cast<uint32_t>(id))); });
}

// Initializes everything that stays initialized when the game ends. If the game starts again in the same process, this
// function does nothing.
void initializeProcess() {
  static bool isInitialized = false;
  if (isInitialized) return;
  isInitialized = true;

  g_CharBufer.initialize();
  Screens::registerAll();
  connectLayers();
  VM::Util::installFileHooks();
  VM::Util::enableLog(true);
  Logger::setTraceScreen([](const char* line) { engine::director().setDebugLine(line); });
}

void startSdks() {
  voice::start(Config::voiceApplicationId, Config::VoPath);
  GameNet::sendDeviceInfo();
  analytics::start(Config::analyticsApplicationId, Config::analyticsChannel);
}

// Deletes the downloaded resources in two cases:
// - The app package is new. It contains its own resources, which replace all former updates. So even a damaged or
//   forged update lasts only until the next package.
// - The last two starts of the game have ended before the update check. The downloaded resources may be the reason.
void deleteUnusableResources() {
  // Setting with the version of the app package for which the resources were downloaded.
  constexpr const char* kPackageVersion = "resourcesOf";
  constexpr int kMostUnfinishedStarts = 2;

  int unfinishedStarts = engine::settings::integer(Game::kUnfinishedStarts);
  const bool isNewPackage = engine::settings::text(kPackageVersion) != Config::g_Version;
  const bool areStartsFailing = unfinishedStarts >= kMostUnfinishedStarts;
  if (isNewPackage || areStartsFailing) {
    VM::Util::delete_dir(Platform::g_RootFullPath);
    engine::settings::set(kPackageVersion, Config::g_Version);

    // The update server still offers the deleted update. After several deletions, the update check ignores this update.
    // With a new package, the count begins anew, because this package may be able to start with the update.
    const int deletions = isNewPackage ? 0 : engine::settings::integer(Game::kUpdateDeletions) + 1;
    engine::settings::set(Game::kUpdateDeletions, deletions);
    unfinishedStarts = 0;
  }

  // This start counts as unfinished, until the update check sets the number to 0.
  engine::settings::set(Game::kUnfinishedStarts, unfinishedStarts + 1);
  engine::settings::save();
}

void openResources() {
  constexpr uint32_t kDiskFullText = 1331;
  VM::ResDownload::Inst()->setResUpdate(VM::ResUpdate::Inst());
  VM::ResDownload::Inst()->setNotifyCallback([](int code) {
    if (code == VM::NotifyNoSpace) showTip(kDiskFullText);
  });
  VM::Util::setResPath(Platform::g_RootFullPath);
  VM::ResUpdate::Inst()->setResPath(Platform::g_RootFullPath);
  deleteUnusableResources();
  Config::g_iResVersion = VM::ResUpdate::Inst()->getResVersion();
}

void openScene() {
  const auto scene = Game::CRootScene::sharedRootScene();
  scene->initializeAll();
  engine::director().runScene(scene);
  engine::director().setGameStarted(true);
  Logger::LogTrace("initialize Game RootScene successful");
}

// Reads what the game has saved on this device: the last logins, and what the player has seen or declined.
void readSavedData() {
  readLastLoginInfo();
  loadLocalFlag();
  readDeclinedOffers();
}

// --- Return from the background ---

// Handles the messages that arrived before the connection was lost. Returns whether one of them has ended the session,
// for example because somebody else has logged in to the account. In this case, its handler has logged the player out.
bool handleLastMessages() {
  const bool wasKickedBefore = GameNet::g_bKicked;
  GameNet::g_GameNetManager->TickNetwork();
  return GameNet::g_bKicked && !wasKickedBefore;
}

// Begins a relogin if the session has ended while the game was in the background.
void reloginIfSessionEnded(double secondsInBackground) {
  constexpr double kLongestBackground = 599;  // seconds; the server ends the session after ten minutes

  // Until the login page opens, there is no session, and a relogin would skip steps of the start.
  const bool hasLoginPageOpened = Game::g_RootScene->status() >= Game::CRootScene::Login;
  if (!hasLoginPageOpened) return;

  const bool hasSessionEnded = secondsInBackground > kLongestBackground || GameNet::checkGameNetworkStatus() != 0;
  if (!hasSessionEnded) return;

  // The last messages can contain the reply for which the player is waiting. But the relogin closes the screens before
  // he can see the result. So the reply counts as missing, and CleanNetwork asks him to check the result.
  const bool wasWaitingForReply = Data::isWaiting();
  const bool isLoggedOut = handleLastMessages();
  if (isLoggedOut) return;

  Game::g_RootScene->beginRelogin();
  Game::g_RootScene->CleanNetwork(wasWaitingForReply);
}

}  // namespace

bool GameApplication::start() {
  hasStarted_ = true;
  engine::drainMainQueue();  // executes earlier calls of EntryPoints

  Platform::initializeRootPath();
  openLog();
  initializeProcess();
  Platform::logVersionsAndFolders();
  const float screenHeight = engine::director().view().screenSize().height;
  Platform::setAnnouncementBox(static_cast<int>(screenHeight));
  Config::g_Version = Platform::getAppVersion();

  // The resource folder isn't set yet, so this reads the settings in the app package. The settings in the folder can be
  // protected, and the keys for protected files are settings themselves.
  Config::initializeLocalization();
  VM::Util::setProtectionKeys(Config::resourceScramblerKey, Config::resourceCipherKey);
  startSdks();
  openResources();
  Logger::LogNotice("Halvorn %s begins, with resources of version %d", Config::g_Version.c_str(),
                    Config::g_iResVersion);

  GameNet::initializeGameNetwork();
  GameNet::initializeMessages();
  openScene();
  Game::ReadSidTzoFromFile();  // session id of a distribution channel
  Logger::LogTrace("initialize Game Successful!");

  // Reads the settings again, now from the resource folder. A former update may have changed them.
  initializeGameString();
  Config::initializeLocalization();
  Config::IMEI = Platform::getIMEI();
  Config::MAC = Platform::getMacAddress();
  readSavedData();
  GameNet::LoadLoginServerInfo();

  Logger::LogInfo("start Game!");
  Game::g_RootScene->InitializeGameStatus();
  Logger::LogInfo("start Game successful!");
  return true;
}

GameApplication::~GameApplication() {
  if (!hasStarted_) return;

  engine::http::cancelAll();
  Game::g_RootScene->ReleaseLoginInterface();
  Game::g_RootScene->ReleaseGameInterface();
  engine::director().runScene(nullptr);
  ActionFactory::StaticDestroy();

  GameNet::uninitializeGameNetwork();
  completeGuideBattleOnExit();
  Data::g_player.ReloadAllData();  // deletes all data
  Data::ReInitializeData();

  VM::ResDownload::release();
  VM::ResUpdate::release();
  VM::Util::setResPath("");
  Sound::stopMusic();
  engine::audio::releaseAll();
  Logger::LogNotice("the game ends");
  Logger::uninitializeLogger();
}

void GameApplication::pause() {
  Logger::LogNotice("the game goes into the background");
  engine::director().stop();
  engine::audio::pauseMusic();
  g_EnterBackgroundStatus = 1;  // means "in the background"
  pauseTime_ = engine::steadyClock();
  engine::director().textures().dropUnused();
  engine::settings::save();
}

void GameApplication::resume() {
  Logger::LogNotice("the game comes back");
  const bool wasInBackground = g_EnterBackgroundStatus != 0;
  if (wasInBackground) {
    g_EnterBackgroundStatus = 0;
    reloginIfSessionEnded(engine::steadyClock() - pauseTime_);
  }
  engine::director().start();
  if (Sound::g_bMusicVolumeValid) engine::audio::resumeMusic();

  // Requests the state of the world boss, because his countdowns have stood still in the background.
  GameNet::Send_NET_GS_Boss_Open_Status();
}

bool GameApplication::isWaitingForServer() const {
  const bool isWaitingForBattle = g_pBattleLayer && g_pBattleLayer->isRequested();
  return Data::isWaiting() || g_pLoginFlag || isWaitingForBattle;
}

}  // namespace Halvorn
