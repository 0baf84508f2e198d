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

constexpr int kAheadOfAll = -1023;
constexpr int kLoginPages[] = {Page::FirstLogin, Page::ReturningLogin, Page::ServerList,
                               Page::RaceChoice, Page::RoleCreation,   Page::RoleName};
constexpr int kFramesBetweenReconnects = 180, kMostReconnects = 4;
constexpr float kSecondsBetweenLogins = 3;  // while no login server can be reached
constexpr float kLongestSilence = 15;       // of one that is reached, but sends no list

namespace texts {
constexpr uint32_t unpacking = 449, checking = 450, downloading = 451, failed = 453, waiting = 462, noSpace = 1331;
constexpr uint32_t connectionLost = 391, lookWhetherItWorked = 2000, quitTitle = 827, quitQuestion = 828;
}  // namespace texts

// An account that was not accepted yet stays where it was typed, with its password.
bool isTyping() {
  const GameNet::_SLastLoginInfo* known = getLoginInfo(0);
  const bool isKnown = known && std::string(known->account) == GameNet::g_szLoginAccount &&
                       loginPassword(*known) == GameNet::g_szLoginPassword;
  return shownInterface() == Page::FirstLogin && !isKnown;
}

}  // namespace

CRootScene* g_RootScene = nullptr;
engine::Node* stage() { return g_RootScene; }
bool areScreensStale() { return g_RootScene && g_RootScene->areScreensStale(); }

engine::Ref<CRootScene> CRootScene::sharedRootScene() {
  if (!g_RootScene) g_RootScene = new CRootScene;
  return engine::Ref(g_RootScene);
}

CRootScene::~CRootScene() { g_RootScene = nullptr; }

void CRootScene::onEnter() {
  Node::onEnter();
  scheduleUpdate(kAheadOfAll);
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

void CRootScene::update(float dt) {
  if (Relogining()) return;
  for (const UpdateFunction function : updateFunctions_) {
    if (function) function(dt);
  }
  if (GameNet::g_GameNetManager) {
    const bool wereStale = std::exchange(screensAreStale_, true);  // from the first message on
    screensAreStale_ = GameNet::g_GameNetManager->TickNetwork() || wereStale;
  }
  Data::letTimePass();
  UpdateLogic();
  if (status_ == InGame) Screens::runFrame(Screens::Moment::Battle, dt);
  if (g_pWaitLayer) g_pWaitLayer->updatetime(dt);
  Data::g_player.SendHeartBeat(dt);
  TickTcpNetReconnectFlag();
  Screens::runFrame(Screens::Moment::Afterwards, dt);
  if (screensAreStale_) updateScreens();
}

void CRootScene::SetUpdateFunc(size_t slot, UpdateFunction function) {
  if (HALVORN_CHECK(slot < updateFunctions_.size(), "CRootScene::SetUpdateFunc")) updateFunctions_[slot] = function;
}

// --- From the logo to the login ---

void CRootScene::InitializeGameStatus() {
  status_ = Logo;
  Sound::readSwitches();
  Sound::preloadMusic(0);
  Sound::playMusic(0);
}

void CRootScene::showStart() {
  if (!logo_) {
    logo_ = engine::Sprite::create("texture/logo.png");
    if (logo_) {
      logo_->setPosition(240, 400);
      addChild(logo_);
    }
  }
  if (!progressLabel_) {
    progressLabel_ = engine::Label::create(" ", "Helvetica", 22);
    progressLabel_->setBox({384, 80}, engine::HAlign::Centre, engine::VAlign::Centre);
    progressLabel_->setPosition(240, 20);
    progressLabel_->setColor({247, 247, 204});
    addChild(progressLabel_);
  }
}

void CRootScene::say(const std::string& progress) { setText(progressLabel_, progress); }

void CRootScene::endStart() {
  if (logo_) logo_->removeFromParent();
  if (progressLabel_) progressLabel_->removeFromParent();
  logo_.reset();
  progressLabel_.reset();
}

void CRootScene::UpdateLogic() {
  auto* updater = VM::ResUpdate::Inst();
  switch (status_) {
    case Logo:
      showStart();
      [[fallthrough]];
    case Unpack:
      if (updater->unpackFinished()) {
        status_ = Download;
        say(GameString(texts::checking));
        doUpdate();
      } else if (updater->unpackFailed()) {
        say(GameString(texts::noSpace));
      } else {
        status_ = Unpack;
        const int percent = updater->unpackWritten() * 100 / updater->unpackTotal();
        say(GameString(texts::unpacking) + formatText("(%d%%)", percent));
      }
      return;
    case Download:
      if (!updater->updateFinished()) {
        if (updater->downloadCount() > 0) {
          say(gameText(texts::downloading, updater->savedCount(), updater->downloadCount()));
        }
      } else if (updater->failedCount() > 0) {
        say(updater->diskFull() ? GameString(texts::noSpace) : gameText(texts::failed, updater->failedCount()));
      } else {
        updateEnded();
      }
      return;
    case WaitForServerList:
      // What was typed to log in stays; the creation of a role begins anew.
      for (const Page::Id id : {Page::RaceChoice, Page::RoleCreation, Page::RoleName}) {
        ReleaseInterface(id);
      }
      ReleaseGameInterface();
      Data::g_player.ReloadAllData();
      Data::ReInitializeData();
      if (GameNet::g_gsServerList.empty()) {
        say(GameString(texts::waiting));
        scheduleOnce("login server", kSecondsBetweenLogins, [this](float) {
          const bool isIdle = GameNet::getSocketStatus() == Net::NetTcpUnit::NS_Idle;
          if (status_ == WaitForServerList && isIdle) GameNet::connectLoginServer();
        });
        scheduleOnce("silent login server", kLongestSilence, [this](float) {
          if (status_ == WaitForServerList) GameNet::resetGameSocket();
        });
        return;
      }
      unschedule("silent login server");
      endStart();
      status_ = Login;
      LoginStep();
      return;
    default:
      return;
  }
}

void CRootScene::LoginStep() {
  if (!g_pWaitLayer) {
    if (const auto overlay = CWaitLayer::create()) addChild(overlay, 10);
  }
  GameNet::connectLoginServer();
  CGameDataManager::StaticInit();
  tables().InitAllData();
  Data::loadScriptedBattle(tables().playBattle, Data::g_BattleData);
  ActionFactory::StaticInit();
  ActionFactory::Instance->InitAllData();
  g_InitTipsMulLayer();
  Sound::playMusic(0);  // whoever left from the guild hall still hears that
  OpenInterface(GameNet::g_bFirstLogin || isTyping() ? Page::FirstLogin : Page::ReturningLogin);
}

// --- Leaving the game ---

void CRootScene::ReleaseLoginInterface() {
  for (const int id : kLoginPages) {
    ReleaseInterface(id);
  }
}

void CRootScene::ReleaseGameInterface() {
  for (int id = 1; id <= Page::kLastId; ++id) {
    if (std::ranges::find(kLoginPages, id) == std::end(kLoginPages)) ReleaseInterface(id);
  }
  Screens::closeAll();
  // They know the player's money and the server's news. The next hub loads its own.
  const auto end = [](auto& bar) {
    if (const auto ended = std::exchange(bar, nullptr)) ended->removeFromParent();
  };
  end(topBar_);
  end(bottomBar_);
  end(playerCard_);
  end(m_pMainTopLayerX);
  ClosePopups();
}

void CRootScene::CleanNetwork(bool isAnswerLost) {
  const Data::BattleQueue& battles = Data::g_battle.queue;
  if (status_ == InGame && (isAnswerLost || battles.isOutcomeUnknown() || battles.next()))
    showTip(texts::lookWhetherItWorked);
  status_ = Idle;
  GameNet::closeGameSocket();
}

bool CRootScene::Relogining() {
  switch (loginStatus_) {
    case 0:
      return false;
    case 1:
      CleanNetwork();
      loginStatus_ = 2;
      return true;
    case 2:
      ReleaseLoginInterface();
      ReleaseGameInterface();
      loginStatus_ = 3;
      return true;
    case 3:
      Data::g_player.ReloadAllData();
      GameNet::resetGameSocket();
      Data::ReInitializeData();
      status_ = Login;
      loginStatus_ = 4;
      return true;
    case 4:
      endStart();
      LoginStep();
      loginStatus_ = 0;
      return true;
    default:
      HALVORN_CHECK(false, "Error");
      return false;
  }
}

void CRootScene::doLsLogin() { GameNet::sendAccountLogin(GameNet::g_szLoginAccount, GameNet::g_szLoginPassword); }

void CRootScene::Logout() {
  GameNet::closeGameSocket();
  ReleaseLoginInterface();
  ReleaseGameInterface();
  if (const auto farewell = engine::Sprite::create("texture/logo.png")) {
    farewell->setOpacity(0);
    farewell->setPosition(240, 400);
    addChild(farewell);
    using namespace engine::act;
    farewell->run(sequence(fadeIn(1.2f), fadeOut(1.2f), call([](Node& node) { node.removeFromParent(); })));
  }
  scheduleOnce("after logout", 2.1f, [this](float) { status_ = WaitForServerList; });
}

// --- The connection ---

void CRootScene::TickTcpNetReconnectFlag() {
  if (GameNet::g_bKicked) return;
  if (!GameNet::g_bReconnectBlag) {
    framesSinceReconnect_ = reconnects_ = 0;
    furthest_ = Net::NetTcpUnit::NS_Retry;
    return;
  }
  // An attempt that gets further than those before it has time of its own, and so has what the player waits for.
  if (const auto status = GameNet::getSocketStatus(); status > furthest_) {
    furthest_ = status;
    framesSinceReconnect_ = reconnects_ = 0;
    Data::beginWaitAnew();
  }
  if (++framesSinceReconnect_ < kFramesBetweenReconnects) return;
  framesSinceReconnect_ = 0;
  GameNet::TcpNetReconnect();
  if (++reconnects_ < kMostReconnects) return;
  reconnects_ = 0;
  GameNet::g_bReconnectBlag = false;
  SetLoginStatus(1);
  if (g_pWaitLayer) g_pWaitLayer->freeTouches();
  showTip(texts::connectionLost);
  CleanNetwork();
}

}  // namespace Halvorn::Game
