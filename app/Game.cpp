#include "app/Game.h"

#include <algorithm>
#include <memory>
#include <utility>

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
#include "engine/Audio.h"
#include "engine/Device.h"
#include "engine/Director.h"
#include "engine/Http.h"
#include "engine/MainQueue.h"
#include "engine/ScreenKeyboard.h"
#include "engine/Settings.h"
#include "engine/TextInput.h"
#include "sdk/Analytics.h"
#include "sdk/Platform.h"
#include "sdk/Voice.h"
#include "vmlib/Protection.h"
#include "vmlib/ResDownload.h"
#include "vmlib/Util.h"

namespace Halvorn {
namespace {

constexpr int kRevision = 2151;
constexpr double kLongestBackground = 599;  // seconds, after which the server has forgotten the player
constexpr uint32_t kNoSpace = 1331;

// A phone's keyboard covers the lower part of the screen, and tells how many hundredths of it: the game moves up until
// the input can be seen.
void showKeyboard(const std::string& kind) {
  constexpr float kMargin = 10;
  constexpr const char* kReturn = "down after typing";
  Game::CRootScene* root = Game::g_RootScene;
  if (kind.empty()) {
    Platform::call("closeKeyboard");
    if (!root || root->y() == 0) return;
    // What the player taps to end the typing stays below the finger.
    root->schedule(kReturn, [root, kReturn](float) {
      if (engine::director().touches().isDown()) return;
      root->unschedule(kReturn);
      root->setY(0);
    });
    return;
  }
  if (root) root->unschedule(kReturn);
  const auto covered = static_cast<float>(std::clamp(Platform::call<int32_t>("openKeyboard", kind), 0, 100));
  const auto* input = dynamic_cast<engine::Node*>(engine::keyboard::receiver());
  if (!root || !input || covered == 0) return;
  const float bottom = input->toWorldSpace({}).y - root->y();
  const float top = engine::director().view().design().height * covered / 100;
  root->setY(std::max(0.0f, top + kMargin - bottom));
}

// What the lower layers have to say to the screens.
void connectLayers() {
  g_uiCallbacks.floatingTip = [](uint32_t text) { showTip(text); };
  g_uiCallbacks.loginFailed = [](uint32_t text) {
    g_pLoginFlag = false;
    showTip(text);
  };
  g_uiCallbacks.refreshActivityData = [](uint16_t server) { tables().RefreshActivityData(server, true); };
  g_uiCallbacks.sendDeviceReport = GameNet::sendDeviceReport;
  g_uiCallbacks.requestRoleList = GameNet::requestRoleList;
  g_uiCallbacks.bagChanged = [] { Game::g_RootScene->UpDateMainBottomLayer(); };
  g_uiCallbacks.connectionLost = [] {
    Game::g_RootScene->SetLoginStatus(1);
    if (g_pWaitLayer) g_pWaitLayer->freeTouches();
  };
  g_uiCallbacks.guideAdvanced = [] { startGuideStep(g_guide.GuideId); };
  engine::keyboard::setScreen(showKeyboard);
  engine::setLayoutTexts([](int id) { return std::string(GameString(static_cast<uint32_t>(id))); });
}

// What stays for the whole process, however often the game starts in it.
void initializeOnce() {
  static bool done = false;
  if (std::exchange(done, true)) return;
  g_CharBufer.initialize();
  Screens::registerAll();
  connectLayers();
  VM::Util::connectToEngine();
  VM::Util::enableLog(true);
  Logger::setTraceScreen([](const char* line) { engine::director().setDebugLine(line); });
}

void startSdks() {
  voice::start(Config::voiceApplicationId, Config::VoPath);
  GameNet::sendDeviceInfo();
  analytics::start(Config::analyticsApplicationId, Config::analyticsChannel);
}

// An app package brings its resources anew, whatever was downloaded for the one before: a damaged or forged update ends
// with it at the latest. One with which the game has not even begun, twice in a row, ends there.
void dropUnfitResources() {
  constexpr const char* kPackage = "resourcesOf";  // in the settings
  constexpr int kMostTries = 2;
  int tries = engine::settings::integer(Game::kUnfinishedStarts);
  const bool isNewPackage = engine::settings::text(kPackage) != Config::g_Version;
  if (tries >= kMostTries || isNewPackage) {
    VM::Util::delete_dir(Platform::g_RootFullPath);
    engine::settings::set(kPackage, Config::g_Version);
    // The servers still offer it. Another package may get on with it.
    const int drops = isNewPackage ? 0 : engine::settings::integer(Game::kUpdateDrops) + 1;
    engine::settings::set(Game::kUpdateDrops, drops);
    tries = 0;
  }
  engine::settings::set(Game::kUnfinishedStarts, tries + 1);
  engine::settings::save();
}

void openResources() {
  VM::ResDownload::Inst()->setResUpdate(VM::ResUpdate::Inst());
  VM::ResDownload::Inst()->setNotifyCallback([](int code) {
    if (code == VM::NotifyNoSpace) showTip(kNoSpace);
  });
  VM::Util::setResPath(Platform::g_RootFullPath);
  VM::ResUpdate::Inst()->setResPath(Platform::g_RootFullPath);
  dropUnfitResources();
  Config::g_iResVersion = VM::ResUpdate::Inst()->getResVersion();
}

// Whether the servers have sent the player away before the connection was lost: their words wait to be read.
bool wasSentAway() {
  const bool wasBefore = GameNet::g_bKicked;
  GameNet::g_GameNetManager->TickNetwork();
  return GameNet::g_bKicked && !wasBefore;
}

void openScene() {
  const auto scene = Game::CRootScene::sharedRootScene();
  scene->initializeAll();
  engine::director().runScene(scene);
  engine::director().setEnterStep(1);
}

}  // namespace

bool GameApplication::start() {
  started_ = true;
  engine::drainMainQueue();  // what the platform side has said so far
  Platform::initializeRootPath();
  Logger::setFolder(Platform::g_RootSdcardPath);
  Logger::setDetailed(Platform::call<int32_t>("wantsDetailedLog") != 0);
  Logger::initializeLogger();
  Logger::LogTrace("----Game[SVN-%d] Begin----", kRevision);
  initializeOnce();
  Platform::logSurroundings();
  Platform::placeAnnouncements(static_cast<int>(engine::director().view().screen().height));
  Config::g_Version = Platform::getAppVersion();

  // First from the app's package: what was downloaded may be protected, and the keys stand in here.
  Config::initializeLocalization();
  VM::Util::setProtectionKeys(Config::resourceScramblerKey, Config::resourceCipherKey);
  startSdks();
  openResources();
  Logger::LogNotice("Halvorn %s begins, with resources of version %d", Config::g_Version.c_str(),
                    Config::g_iResVersion);

  GameNet::initializeGameNetwork();
  GameNet::initializeMessages();
  openScene();
  Logger::LogTrace("initialize Game RootScene successful");
  Game::ReadSidTzoFromFile();
  Logger::LogTrace("initialize Game Successful!");

  initializeGameString();
  Config::initializeLocalization();
  Config::IMEI = Platform::getIMEI();
  Config::MAC = Platform::getMacAddress();
  readLastLoginInfo();
  loadLocalFlag();
  readDeclinedOffers();
  GameNet::LoadLoginServerInfo();
  Logger::LogInfo("start Game!");
  Game::g_RootScene->InitializeGameStatus();
  Logger::LogInfo("start Game successful!");
  return true;
}

GameApplication::~GameApplication() {
  if (!started_) return;
  engine::http::cancelAll();
  Game::g_RootScene->ReleaseLoginInterface();
  Game::g_RootScene->ReleaseGameInterface();
  engine::director().runScene(nullptr);
  ActionFactory::StaticDestroy();
  GameNet::uninitializeGameNetwork();
  passGuideBattle();
  Data::g_player.ReloadAllData();
  Data::ReInitializeData();
  VM::ResDownload::release();
  VM::ResUpdate::release();
  VM::Util::setResPath("");
  Sound::stopMusic();
  engine::audio::close();
  Logger::LogNotice("the game ends");
  Logger::uninitializeLogger();
}

void GameApplication::pause() {
  Logger::LogNotice("the game goes into the background");
  engine::director().stop();
  engine::audio::pauseMusic();
  g_EnterBackgroundStatus = 1;
  leftAt_ = engine::steadyClock();
  engine::director().textures().dropUnused();
  engine::settings::save();
}

void GameApplication::resume() {
  Logger::LogNotice("the game comes back");
  if (g_EnterBackgroundStatus) {
    g_EnterBackgroundStatus = 0;
    const bool tooLong = engine::steadyClock() - leftAt_ > kLongestBackground;
    // While the game still starts there is no login to repeat, and nothing of the start may be skipped.
    const bool loggedIn = Game::g_RootScene->status() >= Game::CRootScene::Login;
    const bool wasWaiting = Data::isWaiting();  // for what may have come meanwhile, and closes unseen
    if (loggedIn && (tooLong || GameNet::checkGameNetworkStatus() != 0) && !wasSentAway()) {
      Game::g_RootScene->SetLoginStatus(1);
      Game::g_RootScene->CleanNetwork(wasWaiting);
    }
  }
  engine::director().start();
  if (Sound::g_bMusicVolumeValid) engine::audio::resumeMusic();
  GameNet::Send_NET_GS_Boss_Open_Status();
}

bool GameApplication::isWaitingForServer() const {
  return Data::isWaiting() || g_pLoginFlag || (g_pBattleLayer && g_pBattleLayer->isRequested());
}

}  // namespace Halvorn
