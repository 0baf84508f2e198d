#include "Classes/Base/RootScene.h"

#include <algorithm>
#include <utility>

#include "Classes/Base/ActionFactory.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Base/Screens.h"
#include "Classes/Base/Sound.h"
#include "Classes/Base/TipsLayer.h"
#include "Classes/Base/WaitLayer.h"
#include "Classes/Core/Assert.h"
#include "Classes/Core/LastLogin.h"
#include "Classes/Core/LocalFiles.h"
#include "Classes/Core/Logger.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/ClientState.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/ScriptedBattle.h"
#include "Classes/GameLogic/State/Battle.h"
#include "Classes/GameLogic/Time.h"
#include "Classes/NetWork/GameNet.h"
#include "Classes/NetWork/GameNetManager.h"
#include "Classes/NetWork/WaitState.h"
#include "Classes/Requests/Login.h"
#include "engine/Director.h"
#include "sdk/Platform.h"
#include "vmlib/ResUpdate.h"

namespace Halvorn::Game {
namespace {

constexpr int kLoginPages[] = {Page::FirstLogin,  Page::ReturningLogin, Page::ServerList,
                               Page::ClassChoice, Page::RoleCreation,   Page::RoleName};
constexpr const char* kSilenceTimer = "silent login server";

namespace texts {
constexpr uint32_t unpacking = 449, checking = 450, downloading = 451, failed = 453, waiting = 462, noSpace = 1331;
constexpr uint32_t connectionLost = 391, checkLastAction = 2000, quitTitle = 827, quitQuestion = 828;
}  // namespace texts

// Returns whether the player has typed an account on the page of the first login, but no server has accepted it yet.
// The login then opens this page again, so that he doesn't have to type the account and its password a second time.
bool isTypingNewAccount() {
  constexpr int kLastAccount = 0;
  const GameNet::_SLastLoginInfo* lastLogin = getLoginInfo(kLastAccount);
  const bool isAccepted = lastLogin && std::string(lastLogin->account) == GameNet::g_szLoginAccount &&
                          loginPassword(*lastLogin) == GameNet::g_szLoginPassword;
  return shownPageId() == Page::FirstLogin && !isAccepted;
}

// Returns the logo in the middle of the window, or null if its picture is missing.
engine::Ref<engine::Sprite> createLogo() {
  constexpr engine::Point kMiddle{240, 400};
  auto logo = engine::Sprite::create("texture/logo.png");
  if (logo) logo->setPosition(kMiddle);
  return logo;
}

}  // namespace

CRootScene* g_RootScene = nullptr;

engine::Node* rootSceneNode() { return g_RootScene; }
bool areScreensStale() { return g_RootScene && g_RootScene->areScreensStale(); }

engine::Ref<CRootScene> CRootScene::sharedRootScene() {
  if (!g_RootScene) g_RootScene = new CRootScene;
  return engine::Ref(g_RootScene);
}

CRootScene::~CRootScene() { g_RootScene = nullptr; }

void CRootScene::onEnter() {
  constexpr int kBeforeAllOthers = -1023;
  Node::onEnter();
  scheduleUpdate(kBeforeAllOthers);
  engine::director().keys().add(this);
}

void CRootScene::onExit() {
  Node::onExit();
  engine::director().keys().remove(this);
}

bool CRootScene::onKeyBack() {
  Platform::OpenAlterDialog(GameString(texts::quitTitle), GameString(texts::quitQuestion));
  return true;
}

// --- The main loop ---

void CRootScene::update(float dt) {
  // A relogin takes several frames, in which nothing else happens.
  const bool isInRelogin = Relogining();
  if (isInRelogin) return;

  for (const UpdateFunction function : updateFunctions_) {
    if (function) function(dt);
  }
  handleMessages();
  Data::updateCountdowns();
  UpdateLogic();
  if (status_ == InGame) Screens::runFrameFunctions(Screens::Moment::Battle, dt);
  if (g_pWaitLayer) g_pWaitLayer->updatetime(dt);
  Data::g_player.SendHeartBeat(dt);
  TickTcpNetReconnectFlag();
  Screens::runFrameFunctions(Screens::Moment::EndOfFrame, dt);
  if (screensAreStale_) updateScreens();
}

// Calls the handlers of all messages that have arrived. After that, the screens need a refresh.
void CRootScene::handleMessages() {
  if (!GameNet::g_GameNetManager) return;

  // The first handler may already remove objects that the screens show. So the screens are stale during all handlers.
  const bool wereStale = std::exchange(screensAreStale_, true);
  const bool hasHandledMessages = GameNet::g_GameNetManager->TickNetwork();
  screensAreStale_ = hasHandledMessages || wereStale;
}

void CRootScene::SetUpdateFunc(size_t slot, UpdateFunction function) {
  if (HALVORN_CHECK(slot < updateFunctions_.size(), "CRootScene::SetUpdateFunc")) updateFunctions_[slot] = function;
}

// --- From the start to the login ---

void CRootScene::InitializeGameStatus() {
  status_ = Logo;
  Sound::readSwitches();
  Sound::preloadMusic(Sound::kHubMusic);
  Sound::playMusic(Sound::kHubMusic);
}

// Continues the start of the game, until the login page opens.
void CRootScene::UpdateLogic() {
  switch (status_) {
    case Logo:
      showStartScreen();
      updateUnpacking();
      return;
    case Unpack:
      updateUnpacking();
      return;
    case Download:
      updateDownload();
      return;
    case WaitForServerList:
      waitForServerList();
      return;
    default:
      return;
  }
}

void CRootScene::showStartScreen() {
  if (!logo_) {
    logo_ = createLogo();
    if (logo_) addChild(logo_);
  }
  if (progressLabel_) return;

  constexpr float kFontSize = 22;
  constexpr engine::Size kBox{384, 80};
  constexpr engine::Point kAtBottom{240, 20};
  constexpr engine::Color kLightYellow{247, 247, 204};
  progressLabel_ = engine::Label::create(" ", "Helvetica", kFontSize);
  progressLabel_->setBox(kBox, engine::HAlign::Centre, engine::VAlign::Centre);
  progressLabel_->setPosition(kAtBottom);
  progressLabel_->setColor(kLightYellow);
  addChild(progressLabel_);
}

void CRootScene::showProgress(const std::string& progress) { setText(progressLabel_, progress); }

void CRootScene::removeStartScreen() {
  if (logo_) logo_->removeFromParent();
  if (progressLabel_) progressLabel_->removeFromParent();
  logo_.reset();
  progressLabel_.reset();
}

// Shows the progress while the resources of the app package are unpacked. After that, begins the update check.
void CRootScene::updateUnpacking() {
  const auto* updater = VM::ResUpdate::Inst();
  if (updater->unpackFinished()) {
    status_ = Download;
    showProgress(GameString(texts::checking));
    doUpdate();
  } else if (updater->unpackFailed()) {
    showProgress(GameString(texts::noSpace));
  } else {
    status_ = Unpack;
    const int percent = updater->unpackedCount() * 100 / updater->unpackTotal();
    showProgress(GameString(texts::unpacking) + formatText("(%d%%)", percent));
  }
}

// Shows the progress while the update is downloaded. If files are missing at its end, the start doesn't go on, and the
// start screen shows the reason.
void CRootScene::updateDownload() {
  const auto* updater = VM::ResUpdate::Inst();
  if (!updater->updateFinished()) {
    const int fileCount = updater->downloadCount();
    if (fileCount > 0) showProgress(gameText(texts::downloading, updater->processedCount(), fileCount));
    return;
  }

  const int failedCount = updater->failedCount();
  if (failedCount == 0) return onUpdateEnded();
  showProgress(updater->diskFull() ? GameString(texts::noSpace) : gameText(texts::failed, failedCount));
}

// Called in every frame until the login server has sent its list of game servers. Then opens the login page.
void CRootScene::waitForServerList() {
  // Removes everything that belongs to the last player. Only the pages with the account stay, so that the player
  // doesn't have to type it again. The creation of a role begins anew.
  for (const Page::Id id : {Page::ClassChoice, Page::RoleCreation, Page::RoleName}) {
    ReleaseInterface(id);
  }
  ReleaseGameInterface();
  Data::g_player.ReloadAllData();
  Data::ReInitializeData();

  if (GameNet::g_gsServerList.empty()) {
    showProgress(GameString(texts::waiting));
    keepConnecting();
    return;
  }

  unschedule(kSilenceTimer);
  removeStartScreen();
  status_ = Login;
  LoginStep();
}

// Starts two timers that connect to the login server again: one if there is no connection, and one if the server has
// accepted the connection, but sends no list. Timers that are already running aren't started again.
void CRootScene::keepConnecting() {
  constexpr float kSecondsBetweenConnects = 3;
  constexpr float kLongestSilence = 15;  // seconds

  scheduleOnce("login server", kSecondsBetweenConnects, [this](float) {
    const bool isDisconnected = GameNet::getSocketStatus() == Net::NetTcpUnit::NS_Idle;
    if (status_ == WaitForServerList && isDisconnected) GameNet::connectLoginServer();
  });
  scheduleOnce(kSilenceTimer, kLongestSilence, [this](float) {
    if (status_ == WaitForServerList) GameNet::resetGameSocket();  // the other timer then connects again
  });
}

void CRootScene::LoginStep() {
  constexpr int kAbovePopupNode = 10;
  if (!g_pWaitLayer) {
    const auto waitLayer = CWaitLayer::create();
    if (waitLayer) addChild(waitLayer, kAbovePopupNode);
  }

  GameNet::connectLoginServer();
  CGameDataManager::StaticInit();
  tables().InitAllData();
  Data::loadScriptedBattle(tables().playBattle, Data::g_BattleData);
  ActionFactory::StaticInit();
  ActionFactory::Instance->InitAllData();
  g_InitTipsMulLayer();
  Sound::playMusic(Sound::kHubMusic);  // after a logout in the guild hall, its own music still plays

  const bool mustTypeAccount = GameNet::g_bFirstLogin || isTypingNewAccount();
  OpenInterface(mustTypeAccount ? Page::FirstLogin : Page::ReturningLogin);
}

void CRootScene::doLsLogin() { GameNet::sendAccountLogin(GameNet::g_szLoginAccount, GameNet::g_szLoginPassword); }

// --- Leaving the game ---

void CRootScene::ReleaseLoginInterface() {
  for (const int id : kLoginPages) {
    ReleaseInterface(id);
  }
}

void CRootScene::ReleaseGameInterface() {
  for (int id = 1; id <= Page::kLastId; ++id) {
    const bool isLoginPage = std::ranges::find(kLoginPages, id) != std::end(kLoginPages);
    if (!isLoginPage) ReleaseInterface(id);
  }
  Screens::runLogoutFunctions();

  // The bars show the player's money and the news of his server. So the next hub loads new ones.
  const auto destroyBar = [](auto& bar) {
    const auto destroyed = std::exchange(bar, nullptr);
    if (destroyed) destroyed->removeFromParent();
  };
  destroyBar(newsLine_);
  destroyBar(bottomBar_);
  destroyBar(playerCard_);
  destroyBar(m_pMainTopLayerX);
  ClosePopups();
}

void CRootScene::CleanNetwork(bool isReplyMissing) {
  const Data::BattleQueue& battles = Data::g_battle.queue;
  const bool isResultMissing = battles.isOutcomeUnknown() || battles.findNext();
  if (status_ == InGame && (isReplyMissing || isResultMissing)) showTip(texts::checkLastAction);
  status_ = Idle;
  GameNet::closeGameSocket();
}

// Does the next step of a relogin. Returns false if there is none.
bool CRootScene::Relogining() {
  switch (nextReloginStep_) {
    case NoRelogin:
      return false;
    case Disconnect:
      CleanNetwork();
      nextReloginStep_ = CloseScreens;
      return true;
    case CloseScreens:
      ReleaseLoginInterface();
      ReleaseGameInterface();
      nextReloginStep_ = ResetModel;
      return true;
    case ResetModel:
      Data::g_player.ReloadAllData();
      GameNet::resetGameSocket();
      Data::ReInitializeData();
      status_ = Login;
      nextReloginStep_ = OpenLogin;
      return true;
    case OpenLogin:
      removeStartScreen();
      LoginStep();
      nextReloginStep_ = NoRelogin;
      return true;
    default:
      HALVORN_CHECK(false, "Error");
      return false;
  }
}

void CRootScene::Logout() {
  constexpr float kFadeSeconds = 1.2f;
  constexpr float kSecondsUntilLogin = 2.1f;

  GameNet::closeGameSocket();
  ReleaseLoginInterface();
  ReleaseGameInterface();

  if (const auto logo = createLogo()) {
    using namespace engine::act;
    logo->setOpacity(0);
    addChild(logo);
    logo->run(sequence(fadeIn(kFadeSeconds), fadeOut(kFadeSeconds), call([](Node& node) { node.removeFromParent(); })));
  }
  scheduleOnce("after logout", kSecondsUntilLogin, [this](float) { status_ = WaitForServerList; });
}

// --- Lost connections ---

// Tries to restore a lost connection. Gives up after several attempts.
void CRootScene::TickTcpNetReconnectFlag() {
  constexpr int kFramesBetweenAttempts = 180;
  constexpr int kMostAttempts = 4;
  if (GameNet::g_bKicked) return;  // the server has ended the session

  if (!GameNet::isReconnecting()) {
    framesSinceAttempt_ = 0;
    reconnectAttempts_ = 0;
    furthestSocketStatus_ = Net::NetTcpUnit::NS_Retry;  // the highest status without a connection
    return;
  }

  // If an attempt gets further than all earlier ones, the connection is making progress. So the count of attempts and
  // the player's wait for a reply begin anew.
  const auto socketStatus = GameNet::getSocketStatus();
  if (socketStatus > furthestSocketStatus_) {
    furthestSocketStatus_ = socketStatus;
    framesSinceAttempt_ = 0;
    reconnectAttempts_ = 0;
    Data::restartWait();
  }

  ++framesSinceAttempt_;
  if (framesSinceAttempt_ < kFramesBetweenAttempts) return;
  framesSinceAttempt_ = 0;
  GameNet::TcpNetReconnect();

  ++reconnectAttempts_;
  if (reconnectAttempts_ >= kMostAttempts) abandonReconnect();
}

// Ends the attempts to restore the connection. The player has to log in again.
void CRootScene::abandonReconnect() {
  reconnectAttempts_ = 0;
  GameNet::g_bReconnectBlag = false;
  beginRelogin();
  if (g_pWaitLayer) g_pWaitLayer->unblockTouches();
  showTip(texts::connectionLost);
  CleanNetwork();  // now, because the relogin begins only in the next frame
}

}  // namespace Halvorn::Game
