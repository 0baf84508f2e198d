#include "Classes/UI/Hub/RedPackets.h"

#include <array>

#include "Classes/Base/RootScene.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Core/Logger.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Events.h"
#include "Classes/NetWork/Request.h"
#include "Classes/Requests/WealthGod.h"
#include "Classes/UI/Events/MammonRules.h"
#include "Classes/UI/Hub/MainLayer.h"

namespace Halvorn {
namespace {

using Data::g_player;

constexpr size_t kButtons = 2, kPacketsEach = 5;
constexpr int kCarrierTag = 2078;
constexpr float kFirstAfter[kButtons] = {10, 55};                 // seconds
constexpr float kShown = 20, kHidden = 10, kNextBatchAfter = 95;  // seconds

std::array<int, kButtons> shown = {-1, -1};

void show(size_t button, int packet) {
  shown[button] = packet;
  if (g_pMainLayer) g_pMainLayer->updateLayer();
}

engine::act::ActionRef offers(size_t button) {
  using namespace engine::act;
  std::vector<ActionRef> steps = {delay(kFirstAfter[button])};
  for (size_t packet = button * kPacketsEach; packet < (button + 1) * kPacketsEach; ++packet) {
    steps.push_back(call([=] { show(button, static_cast<int>(packet)); }));
    steps.push_back(delay(kShown));
    steps.push_back(call([=] { show(button, -1); }));
    steps.push_back(delay(kHidden));
  }
  return sequence(steps);
}

// Who has grabbed as many as he may today gets no more, unless he is a VIP.
bool mayOpen() {
  const auto* god = currentMammon();
  if (!god || g_player.vipLevel > 1) return true;
  return redPackAllowance(*god) > static_cast<int64_t>(Data::g_events.sMamonInfo.grabbed);
}

}  // namespace

void showRedPackets() {
  using namespace engine::act;
  stopRedPackets();
  const auto carrier = engine::Node::create();
  Game::g_RootScene->addChild(carrier, 0, kCarrierTag);
  for (size_t button = 0; button < kButtons; ++button) {
    carrier->run(offers(button));
  }
  const float lastOffer = kFirstAfter[kButtons - 1] + kPacketsEach * (kShown + kHidden) - kHidden;
  // The answer ends this. Without one it is asked for again.
  carrier->run(forever(sequence(delay(lastOffer + kNextBatchAfter), call(GameNet::requestRedPackets))));
}

void stopRedPackets() {
  Game::g_RootScene->removeChildByTag(kCarrierTag);
  for (size_t button = 0; button < kButtons; ++button) {
    show(button, -1);
  }
}

int shownRedPacket(size_t button) {
  const int packet = shown[button];
  return packet >= 0 && g_player.redPackets[static_cast<size_t>(packet)].uid ? packet : -1;
}

void openRedPacket(size_t button) {
  constexpr uint32_t kNoneLeft = 1990;
  if (!mayOpen()) return showTip(kNoneLeft);
  const int packet = shownRedPacket(button);
  if (isWaitingForReply() || packet < 0) return;
  Logger::LogInfo("the index is:%d", packet);
  const uint64_t uid = g_player.redPackets[static_cast<size_t>(packet)].uid;
  GameNet::Request(2, 79, 8)
      .U64(uid)
      .IfNoReply([uid] {  // others have emptied it
        for (auto& each : g_player.redPackets) {
          if (each.uid == uid) each.uid = 0;
        }
      })
      .Send(GameNet::Wait::SpinnerAtOnce, Data::OpenedRedPacket{uid});
}

}  // namespace Halvorn
