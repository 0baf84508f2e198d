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

constexpr int kTickLimit = 12;  // ticks of a second, after which nobody waits any longer
constexpr int kAskTick = 4;
constexpr int kTouchPriority = -2048;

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
  using Data::g_Allsec, Data::g_Loading;
  g_Allsec += dt;
  switch (g_Loading) {
    case 0:
      freeTouches();  // a logout forgets the wait, and nobody has ended it
      spinner_->setVisible(false);
      return;
    case 1:
      g_Loading = 3;
      ticks_ = 0;  // the last reply can have led to this request
      enableTouch(kTouchPriority, true);
      [[fallthrough]];  // a request that shows the spinner at once begins its first second now
    case 3:
      if (g_Allsec <= 1) return;
      g_Allsec = dt;  // since the request, where the spinner shows at once: touches pass as soon as behind others
      spinner_->setVisible(true);
      ++ticks_;
      // Whether the servers are still there shows in time for giving up: the next heartbeat may be later than that.
      if (ticks_ == kAskTick && Data::g_bLoginServerHeartBeat) GameNet::Request(2, 7).Send();
      if (ticks_ == kTickLimit) giveUp();
      return;
    default:
      if (g_pLoginFlag) {
        if (g_Allsec < kTickLimit) return;
        g_pLoginFlag = false;
        close();
        return;
      }
      spinner_->setVisible(false);
      if (g_Allsec >= (Data::g_battle.guanka ? 1.0f : 0.3f)) close();
  }
}

void CWaitLayer::close() {
  ticks_ = 0;
  Data::g_Loading = 0;
  Data::g_battle.guanka = false;
  spinner_->setVisible(false);
  freeTouches();
  if (std::exchange(Data::g_changesGround, false)) ignoreRepeatedTaps();
}

void CWaitLayer::giveUp() {
  for (const Data::PendingRequest& request : Data::g_pendingRequests) {
    Logger::LogError("No answer to %d/%d", request.mainId, request.subId);
  }
  close();
  // Only this answer is missing. It may still come, and find what it is about; or it is lost, and a heartbeat's answer
  // comes without it. Until then the next refusal is taken for its own.
  if (Data::g_isServerThere && !g_pLoginFlag) {
    struct ComesAfter {};
    GameNet::Request(2, 7).Send(GameNet::Wait::None, ComesAfter{});
    return showTip(texts::unanswered);
  }
  Data::endWait();
  g_pLoginFlag = false;
  showTip(texts::timedOut);
  Game::g_RootScene->CleanNetwork(true);
  Game::g_RootScene->setStatus(Game::CRootScene::WaitForServerList);
}

}  // namespace Halvorn
