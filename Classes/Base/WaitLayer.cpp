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

// Values of Data::g_Loading.
enum WaitState : uint8_t { Idle = 0, RequestSent = 1, ReplyHandled = 2, WaitingForReply = 3 };

// Sub id of main id 2.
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
  Data::g_Allsec += dt;
  switch (Data::g_Loading) {
    case Idle:
      // A logout resets the wait state without closing the overlay.
      freeTouches();
      spinner_->setVisible(false);
      return;
    case RequestSent:
      begin();
      waitForReply(dt);
      return;
    case WaitingForReply:
      waitForReply(dt);
      return;
    default:
      waitAfterReply();
      return;
  }
}

void CWaitLayer::begin() {
  constexpr int kBeforeAllOthers = -2048;
  constexpr bool kSwallowsTouches = true;
  Data::g_Loading = WaitingForReply;
  secondsWaited_ = 0;  // not yet reset if the last reply's handler has sent this request
  enableTouch(kBeforeAllOthers, kSwallowsTouches);
}

// Counts the seconds until the reply. A request that shows the spinner at once starts with a full second.
void CWaitLayer::waitForReply(float dt) {
  constexpr int kSecondsUntilHeartbeat = 4;
  const bool isSecondOver = Data::g_Allsec > 1;
  if (!isSecondOver) return;

  // If the request shows the spinner at once, this is the time since the request. So touches are blocked no longer than
  // after other requests.
  Data::g_Allsec = dt;
  spinner_->setVisible(true);
  ++secondsWaited_;

  // The reply to this request shows in time, before the overlay gives up, whether the servers still answer. The next
  // regular heartbeat may be too late for that.
  const bool isHeartbeatDue = secondsWaited_ == kSecondsUntilHeartbeat && Data::g_bLoginServerHeartBeat;
  if (isHeartbeatDue) GameNet::Request(2, Heartbeat).Send();
  if (secondsWaited_ == kLongestWait) giveUp();
}

// Closes the overlay after a reply. Touches stay blocked for a moment, so that the second half of a double tap has no
// effect, and longer while a battle is loaded. During the login, the overlay stays open for the next request.
void CWaitLayer::waitAfterReply() {
  constexpr float kUsualSeconds = 0.3f, kSecondsForBattle = 1;
  if (g_pLoginFlag) {
    if (Data::g_Allsec < kLongestWait) return;
    g_pLoginFlag = false;
    close();
    return;
  }

  spinner_->setVisible(false);
  const bool isBattleLoading = Data::g_battle.guanka;
  if (Data::g_Allsec >= (isBattleLoading ? kSecondsForBattle : kUsualSeconds)) close();
}

void CWaitLayer::close() {
  secondsWaited_ = 0;
  Data::g_Loading = Idle;
  Data::g_battle.guanka = false;
  spinner_->setVisible(false);
  freeTouches();

  const bool mustIgnoreRepeatedTaps = std::exchange(Data::g_changesGround, false);
  if (mustIgnoreRepeatedTaps) ignoreRepeatedTaps();
}

void CWaitLayer::giveUp() {
  for (const Data::PendingRequest& request : Data::g_pendingRequests) {
    Logger::LogError("No answer to %d/%d", request.mainId, request.subId);
  }
  close();

  const bool isOnlyReplyMissing = Data::g_isServerThere && !g_pLoginFlag;
  if (isOnlyReplyMissing) {
    // The reply may still come, so its request stays in the list of pending requests. Meanwhile, the next refusal is
    // taken for the refusal of this request. If the reply is lost, that must not last: the reply to this heartbeat then
    // removes the older request from the list. The heartbeat has a context so that it is in the list, too.
    struct FollowsMissingReply {};
    GameNet::Request(2, Heartbeat).Send(GameNet::Wait::None, FollowsMissingReply{});
    return showTip(texts::unanswered);
  }

  constexpr bool kIsReplyMissing = true;
  Data::endWait();
  g_pLoginFlag = false;
  showTip(texts::timedOut);
  Game::g_RootScene->CleanNetwork(kIsReplyMissing);
  Game::g_RootScene->setStatus(Game::CRootScene::WaitForServerList);
}

}  // namespace Halvorn
