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

// Seconds since the request. During the wait, the count restarts after each full second.
constexpr float& stopwatch = Data::g_Allsec;

// Whether the player waits for a battle whose stage has to load.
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
  constexpr engine::Point kMiddle{240, 400};
  constexpr float kSpinnerScale = 0.65f;
  constexpr float kSecondsPerTurn = 1;

  auto layer = engine::make<CWaitLayer>();
  layer->spinner_ = engine::Sprite::create("texture/picture/pic_loading.png");
  if (!layer->spinner_) return nullptr;
  layer->spinner_->setVisible(false);
  layer->spinner_->setPosition(kMiddle);
  layer->spinner_->setScale(kSpinnerScale);
  layer->spinner_->run(engine::act::forever(engine::act::rotateBy(kSecondsPerTurn, 360)));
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
    default:  // WaitPhase::ReplyHandled
      closeAfterReply();
      return;
  }
}

void CWaitLayer::beginWait() {
  constexpr int kBeforeAllOthers = -2048;
  Data::g_Loading = WaitPhase::OverlayWaiting;
  enableTouch(kBeforeAllOthers, kSwallowsTouches);

  // The last wait may have counted seconds already. This happens if the handler of a reply sends the next request
  // before the overlay closes, or if restartWait() was called.
  secondsWaited_ = 0;
}

// Counts the full seconds of the wait. Shows the spinner after the first one, and gives up after kLongestWait.
void CWaitLayer::countSeconds(float dt) {
  constexpr int kSecondsUntilHeartbeat = 4;
  const bool isSecondOver = stopwatch > Data::kSecondsBeforeSpinner;  // this limit is one second
  if (!isSecondOver) return;

  spinner_->setVisible(true);
  ++secondsWaited_;

  // Restarts the stopwatch for the next second, but not at 0: closeAfterReply takes its value for the time since the
  // request. Some requests show the spinner at once, by starting the stopwatch at a full second. They get here in their
  // first frame, when `dt` is the time since the request.
  stopwatch = dt;

  // Tests the connection before the wait ends. If no message arrives after this heartbeat either, giveUp treats the
  // connection as lost.
  const bool isHeartbeatDue = secondsWaited_ == kSecondsUntilHeartbeat && Data::isSignedIn();
  if (isHeartbeatDue) GameNet::Request(2, Heartbeat).Send();
  if (secondsWaited_ == kLongestWait) giveUp();
}

// Called in every frame after the reply, until the overlay closes.
void CWaitLayer::closeAfterReply() {
  // During a login, the overlay stays open, because the next request of the login follows.
  const bool isLoginInProgress = g_pLoginFlag;
  if (isLoginInProgress) return endLoginAfterTimeout();

  // However quick the reply is, touches are blocked for a moment, so that the second tap of a double tap has no effect.
  // While a battle is being loaded, they are blocked longer.
  constexpr float kUsualSeconds = 0.3f;
  constexpr float kSecondsForBattle = 1;
  spinner_->setVisible(false);
  const float secondsToBlock = isBattleLoading ? kSecondsForBattle : kUsualSeconds;
  if (stopwatch >= secondsToBlock) close();
}

// Ends the login if its next request hasn't followed for a long time.
void CWaitLayer::endLoginAfterTimeout() {
  const bool hasFailed = stopwatch >= kLongestWait;
  if (!hasFailed) return;
  g_pLoginFlag = false;
  close();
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
  // request must leave the list, because the client would take the refusal of a later request for the refusal of this
  // one. The reply to a heartbeat removes all older requests from the list. For this, the heartbeat has to be in the
  // list itself, so it needs a request context.
  struct EmptyContext {};
  GameNet::Request(2, Heartbeat).Send(GameNet::Wait::None, EmptyContext{});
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
