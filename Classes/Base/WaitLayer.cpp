#include "Classes/Base/WaitLayer.h"

#include <utility>

#include "Classes/Base/RootScene.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Core/Logger.h"
#include "Classes/GameLogic/State/Battle.h"
#include "Classes/NetWork/Heartbeat.h"
#include "Classes/NetWork/Request.h"
#include "Classes/NetWork/WaitState.h"

namespace Halvorn {
namespace {

constexpr int kLongestWait = 12;  // seconds

// The phase of the wait is Data::g_Loading.
namespace WaitPhase = Data::WaitPhase;

// Seconds since the request, or since the last full second of the wait.
constexpr float& stopwatch = Data::g_Allsec;

// Whether a battle was requested whose stage has to load.
constexpr bool& isBattleLoading = Data::g_battle.guanka;

// Sub id of requests with the main id 2.
enum LoginRequest : uint8_t { Heartbeat = 7 };

namespace texts {
constexpr uint32_t timedOut = 277, unanswered = 1999;
}

}  // namespace

bool g_pLoginFlag = false;
CWaitLayer* g_pWaitLayer = nullptr;

engine::Ref<CWaitLayer> CWaitLayer::create() {
  auto layer = engine::make<CWaitLayer>();
  layer->spinner_ = engine::Sprite::create("texture/picture/pic_loading.png");
  if (!layer->spinner_) return nullptr;
  layer->spinner_->setVisible(false);
  layer->spinner_->setPosition(240, 400);
  layer->spinner_->setScale(0.65f);
  layer->spinner_->run(engine::act::forever(engine::act::rotateBy(1, 360)));
  layer->addChild(layer->spinner_);
  return layer;
}

CWaitLayer::CWaitLayer() { g_pWaitLayer = this; }

CWaitLayer::~CWaitLayer() {
  if (g_pWaitLayer == this) g_pWaitLayer = nullptr;
}

void CWaitLayer::updatetime(float dt) {
  stopwatch += dt;
  switch (Data::g_Loading) {
    case WaitPhase::None:
      // A logout resets the wait state, but doesn't close the overlay.
      unblockTouches();
      spinner_->setVisible(false);
      return;
    case WaitPhase::RequestSent:
      beginWait();
      countSeconds(dt);
      return;
    case WaitPhase::OverlayWaiting:
      countSeconds(dt);
      return;
    default:
      closeAfterReply();
      return;
  }
}

void CWaitLayer::beginWait() {
  constexpr int kBeforeAllOthers = -2048;
  Data::g_Loading = WaitPhase::OverlayWaiting;
  enableTouch(kBeforeAllOthers, kSwallowsTouches);

  // Usually, close() has already reset the number. But the overlay is still open if the handler of a reply has sent
  // this request, or if restartWait() was called.
  secondsWaited_ = 0;
}

// Counts the full seconds of the wait. After the first one, the spinner appears.
void CWaitLayer::countSeconds(float dt) {
  using Data::kSecondsBeforeSpinner;
  constexpr int kSecondsUntilHeartbeat = 4;
  const bool isSecondOver = stopwatch > kSecondsBeforeSpinner;
  if (!isSecondOver) return;

  spinner_->setVisible(true);
  ++secondsWaited_;

  // The stopwatch restarts at `dt`, not at 0, because of requests that show the spinner at once. They start the
  // stopwatch at a full second, which is over in the first frame. `dt` is then the true time since the request, so
  // closeAfterReply blocks touches as long as after other requests.
  stopwatch = dt;

  // If the servers don't reply to this heartbeat either, giveUp closes the connection. The next regular heartbeat may
  // be too late to find this out.
  const bool isHeartbeatDue = secondsWaited_ == kSecondsUntilHeartbeat && Data::isSignedIn();
  if (isHeartbeatDue) GameNet::Request(2, Heartbeat).Send();
  if (secondsWaited_ == kLongestWait) giveUp();
}

// Closes the overlay after a reply, but not at once.
void CWaitLayer::closeAfterReply() {
  // During a login, the overlay stays open for the next request. If none follows, the login has failed.
  const bool isLoginInProgress = g_pLoginFlag;
  if (isLoginInProgress) {
    if (stopwatch < kLongestWait) return;
    g_pLoginFlag = false;
    close();
    return;
  }

  // Touches are blocked for a moment after the request, however quick the reply is. So the second tap of a double tap
  // has no effect. While a battle is being loaded, they are blocked longer.
  constexpr float kUsualSeconds = 0.3f;
  constexpr float kSecondsForBattle = 1;
  spinner_->setVisible(false);
  const float secondsToBlock = isBattleLoading ? kSecondsForBattle : kUsualSeconds;
  if (stopwatch >= secondsToBlock) close();
}

void CWaitLayer::close() {
  secondsWaited_ = 0;
  Data::g_Loading = WaitPhase::None;
  isBattleLoading = false;
  spinner_->setVisible(false);
  unblockTouches();

  // If a screen has called ignoreRepeatedTaps() during the wait, taps are ignored for another moment: the reply may
  // have changed what lies under the player's finger.
  const bool mustIgnoreRepeatedTaps = std::exchange(Data::g_ignoresTapsAfterWait, false);
  if (mustIgnoreRepeatedTaps) ignoreRepeatedTaps();
}

// Ends a wait that has taken too long.
void CWaitLayer::giveUp() {
  for (const Data::PendingRequest& request : Data::g_pendingRequests) {
    Logger::LogError("No answer to %d/%d", request.mainId, request.subId);
  }
  close();

  // A login can't go on without the reply, even if the server still responds.
  const bool isLoginInProgress = g_pLoginFlag;
  const bool canPlayerGoOn = Data::g_isServerResponding && !isLoginInProgress;
  if (canPlayerGoOn) {
    giveUpReply();
  } else {
    giveUpConnection();
  }
}

// Lets the player go on without the reply.
void CWaitLayer::giveUpReply() {
  // The reply may still arrive, so its request stays in the list of pending requests. But if the reply is lost, the
  // client would take the next refusal for the refusal of this request, even if the server refuses a later one. So the
  // client sends a heartbeat, whose reply removes all older requests from the list. This works only if the heartbeat is
  // in the list itself. For that, it needs a request context.
  struct RemovesOlderRequests {};
  GameNet::Request(2, Heartbeat).Send(GameNet::Wait::None, RemovesOlderRequests{});
  showTip(texts::unanswered);
}

// Closes the connection and returns to the login.
void CWaitLayer::giveUpConnection() {
  constexpr bool kIsReplyMissing = true;
  Data::endPendingRequests();
  g_pLoginFlag = false;
  showTip(texts::timedOut);
  Game::g_RootScene->CleanNetwork(kIsReplyMissing);
  Game::g_RootScene->setStatus(Game::CRootScene::WaitForServerList);
}

}  // namespace Halvorn
