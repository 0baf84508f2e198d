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

enum WealthGodRequest : uint8_t { OpenRedPacket = 79 };

namespace texts {
constexpr uint32_t noneLeftToday = 1990;
}

// --- Times of the offers ---

constexpr size_t kButtons = 2;
constexpr size_t kPacketsPerButton = 5;

constexpr float kSecondsUntilFirst[kButtons] = {10, 55};  // until the first offer
constexpr float kSecondsOffered = 20;                     // duration of each offer
constexpr float kSecondsOfPause = 10;                     // between two offers

// Seconds from the end of the last offer until the request for new packets.
constexpr float kSecondsUntilRequest = 95;

// --- The current offers ---

constexpr int kNoPacket = -1;
std::array<int, kButtons> offeredPackets = {kNoPacket, kNoPacket};  // indexes in g_player.redPackets

void setOfferedPacket(size_t button, int packet) {
  offeredPackets[button] = packet;
  if (g_pMainLayer) g_pMainLayer->updateLayer();
}

// Returns an action that offers the button's packets one after the other. The first button has the packets 0 to 4, and
// the second one has the packets 5 to 9.
engine::act::ActionRef offersOf(size_t button) {
  using namespace engine::act;
  const size_t firstPacket = button * kPacketsPerButton;
  std::vector<ActionRef> steps = {delay(kSecondsUntilFirst[button])};
  for (size_t packet = firstPacket; packet < firstPacket + kPacketsPerButton; ++packet) {
    steps.push_back(call([=] { setOfferedPacket(button, static_cast<int>(packet)); }));
    steps.push_back(delay(kSecondsOffered));
    steps.push_back(call([=] { setOfferedPacket(button, kNoPacket); }));
    steps.push_back(delay(kSecondsOfPause));
  }
  return sequence(steps);
}

// Node that runs the actions of the offers. It is a child of the root scene, so that the offers continue while the
// player is on other pages.
constexpr int kTimerNodeTag = 2078;

// Returns whether the player may open another red packet today. The daily limit depends on the level of his wealth god.
// Players with VIP level 2 or more have no limit.
bool isAnotherPacketAllowed() {
  constexpr int kUnlimitedVipLevel = 2;
  const auto* god = findCurrentWealthGodLevel();
  if (!god || g_player.vipLevel >= kUnlimitedVipLevel) return true;
  return allowedRedPackets(*god) > static_cast<int64_t>(Data::g_events.sMamonInfo.grabbed);
}

void removePacket(uint64_t uid) {
  for (auto& packet : g_player.redPackets) {
    if (packet.uid == uid) packet.uid = 0;
  }
}

}  // namespace

void startRedPacketOffers() {
  using namespace engine::act;
  stopRedPacketOffers();

  const auto timerNode = engine::Node::create();
  Game::g_RootScene->addChild(timerNode, 0, kTimerNodeTag);
  for (size_t button = 0; button < kButtons; ++button) {
    timerNode->run(offersOf(button));
  }

  // The last offer is that of the second button. No pause follows it.
  constexpr float kSecondsOfAllOffers = kPacketsPerButton * (kSecondsOffered + kSecondsOfPause) - kSecondsOfPause;
  const float secondsUntilLastEnd = kSecondsUntilFirst[1] + kSecondsOfAllOffers;

  // Requests new packets some time after the last offer. The reply restarts the offers and this timer. Without a reply,
  // the timer repeats the request.
  timerNode->run(
      forever(sequence(delay(secondsUntilLastEnd + kSecondsUntilRequest), call(GameNet::requestRedPackets))));
}

void stopRedPacketOffers() {
  Game::g_RootScene->removeChildByTag(kTimerNodeTag);
  for (size_t button = 0; button < kButtons; ++button) {
    setOfferedPacket(button, kNoPacket);
  }
}

int offeredRedPacket(size_t button) {
  const int packet = offeredPackets[button];
  if (packet == kNoPacket) return kNoPacket;

  const bool isAvailable = g_player.redPackets[static_cast<size_t>(packet)].uid != 0;
  return isAvailable ? packet : kNoPacket;
}

void openRedPacket(size_t button) {
  if (!isAnotherPacketAllowed()) return showTip(texts::noneLeftToday);
  const int packet = offeredRedPacket(button);
  if (isWaitingForReply() || packet == kNoPacket) return;

  Logger::LogInfo("the index is:%d", packet);
  const uint64_t uid = g_player.redPackets[static_cast<size_t>(packet)].uid;
  GameNet::Request(2, OpenRedPacket, 8)
      .U64(uid)
      .IfNoReply([uid] { removePacket(uid); })  // usually because no share was left
      .Send(GameNet::Wait::SpinnerAtOnce, Data::OpenedRedPacket{uid});
}

}  // namespace Halvorn
