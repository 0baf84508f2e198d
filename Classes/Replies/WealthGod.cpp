#include <algorithm>

#include "Classes/Base/ScreenTools.h"
#include "Classes/Core/Logger.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Events.h"
#include "Classes/Replies/AwaitedScreens.h"
#include "Classes/Replies/Messages.h"
#include "Classes/Requests/WealthGod.h"
#include "Classes/UI/Events/RedPackLayer.h"
#include "Classes/UI/Events/TapMammonLayer.h"
#include "Classes/UI/Hub/RedPackets.h"
#include "engine/Device.h"

// Messages about the wealth god, and about the red packets that he leaves when a player has defeated him: a part of
// main id 2.
namespace Halvorn::GameNet {

namespace {

using Data::g_events;

namespace texts {
constexpr uint32_t silverGained = 213, levelRaised = 1449, coolDownEnded = 1459, challengeWon = 1461, timeIsUp = 1462;
}

// --- The wealth god: the player taps him for silver, in short runs with a cool-down after each ---

void startCoolDown(uint32_t seconds) { g_events.wealthGodReadyAt = engine::steadyClock() + seconds; }

// Shows how much silver the player has received for the taps of a run. The client has computed this amount itself, and
// has kept it in the request's context.
void showSilverFromTaps() {
  const auto* taps = findRequestContext<TapWorth>();
  if (taps && taps->silver > 0) showTip(texts::silverGained, taps->silver);
}

// Handles the state of the player's wealth god.
void Recv_NGL_GetMammonInfo(Net::Reader& in) {
  g_events.sMamonInfo = in.Read<WealthGodInfo>();
  startCoolDown(g_events.sMamonInfo.coolDown);
}

// Handles the reply after the player has finished a run.
void Recv_NGL_PrayMammon(Net::Reader& in) {
  const uint32_t coolDownSeconds = in.U32();
  startCoolDown(coolDownSeconds);
  showSilverFromTaps();
}

// Handles the reply after the player has finished a challenge: a run in which his taps take the god's life. If he has
// won, there is a new red packet.
void Recv_NGL_ChallengeMammonBoss(Net::Reader& in) {
  const bool isWon = in.I8() != 0;
  if (isWon) requestRedPackets();
  showTip(isWon ? texts::challengeWon : texts::timeIsUp);
  showSilverFromTaps();
}

// Handles the reply after the player has paid to end the cool-down.
void Recv_NGL_CleanMammonCD(Net::Reader&) {
  showTip(texts::coolDownEnded);
  startCoolDown(0);
}

// Removes the items that the player has paid for a new level. No message contains this change, but the request's
// context says which items they were.
void removePaidItems() {
  const auto* price = findRequestContext<WealthGodLevelUpPrice>();
  if (!price || price->item <= 0) return;
  const Data::CItem* pile = Data::g_player.GetItemById(static_cast<uint16_t>(price->item));
  if (!pile) return;
  const auto paidCount = static_cast<uint32_t>(std::max(price->count, 0));
  const uint32_t removedCount = std::min(paidCount, pile->GetPileNum());
  Data::g_player.DestoryAssignItem(pile->uid, Data::EType::Item, removedCount);
}

// Handles the reply after the player has raised the level of his wealth god. The new level arrives in another message.
void Recv_NGL_LevelUpMammon(Net::Reader&) {
  constexpr uint8_t kFirstRun = 1;
  showTip(texts::levelRaised);
  g_events.sMamonInfo.stage = kFirstRun;  // each level begins with its first run
  removePaidItems();
}

// --- Red packets ---

// Handles the list of red packets that the hub shows.
void Recv_NGL_GetBatchPacket(Net::Reader& in) {
  auto& packets = Data::g_player.redPackets;
  packets = {};
  const uint16_t count = in.U16();
  if (count <= packets.size()) {
    std::ranges::copy(in.Records<_SRedPackInfo>(count), packets.begin());
  } else {
    Logger::LogError("DEBUG-MESSAGE:red PackBath out of Range");
  }
  startRedPacketOffers();
}

// For the handler below: returns the red packet on the hub that the player has opened. Returns null if the message
// isn't the reply to such a request, or if the packet isn't on the hub any more.
_SRedPackInfo* findOpenedPacket() {
  const auto* request = findRequestContext<Data::OpenedRedPacket>();
  if (!request) return nullptr;
  for (_SRedPackInfo& packet : Data::g_player.redPackets) {
    if (packet.uid == request->uid) return &packet;
  }
  return nullptr;
}

// Handles the player's share of a red packet. He has opened the packet on the hub, or he has just won it from the
// wealth god. For a won packet, the server sends the share without a request.
void Recv_NGL_ReceivePacket(Net::Reader& in) {
  const uint16_t itemId = in.U16();
  const uint32_t count = in.U32();
  g_events.sMamonInfo.grabbed = in.U32();

  _SRedPackInfo* openedPacket = findOpenedPacket();
  const _SRedPackInfo wonPacket{};  // empty, because the hub has no record of this packet
  openOrReplace<RedPackLayer>(itemId, count, openedPacket ? *openedPacket : wonPacket);
  if (openedPacket) openedPacket->uid = 0;  // can't be opened again
}

}  // namespace

void registerWealthGod(MessageTable& table) {
  table.Register(73, Recv_NGL_GetMammonInfo);
  table.Register(74, Recv_NGL_PrayMammon);
  table.Register(75, Recv_NGL_ChallengeMammonBoss);
  table.Register(76, Recv_NGL_CleanMammonCD);
  table.Register(77, Recv_NGL_LevelUpMammon);
  table.Register(78, Recv_NGL_GetBatchPacket);
  table.Register(79, Recv_NGL_ReceivePacket);
}

}  // namespace Halvorn::GameNet
