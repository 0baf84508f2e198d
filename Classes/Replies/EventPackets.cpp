#include <algorithm>
#include <iterator>
#include <string>
#include <utility>
#include <vector>

#include "Classes/Base/ScreenTools.h"
#include "Classes/Core/Logger.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/State/Events.h"
#include "Classes/Replies/AwaitedScreens.h"
#include "Classes/Replies/Messages.h"
#include "Classes/Requests/Activities.h"
#include "Classes/UI/Events/HongbaoResultLayer.h"

// The red packets of the activity centre: main id 18. Each is a gift of which many players grab a share. A packet has
// *tiers*, such as ranges of levels or ranks, and the player's tier decides what he gets. Each day has new packets,
// which open at a certain time.
namespace Halvorn::GameNet {

using Data::EventRedPacket;
using Data::g_events;

namespace {

// Returns whether players can grab their shares.
bool isOpen(const EventRedPacket& packet) {
  const uint32_t secondsUntilOpening = packet.opens;
  return secondsUntilOpening == 0;
}

// Returns the packet with this id, or null.
EventRedPacket* findPacket(uint32_t packetId) {
  const auto packet = std::ranges::find(g_events.vHbActivity, packetId, &EventRedPacket::id);
  return packet == g_events.vHbActivity.end() ? nullptr : &*packet;
}

// Returns the packet's tier with this id. Returns null if there is no such tier, or if `packet` is null.
_t_hongbao_oper_data* findTier(EventRedPacket* packet, uint32_t tierId) {
  if (!packet) return nullptr;
  const auto hasId = [tierId](const _t_hongbao_oper_data& tier) { return tier.id == tierId; };
  const auto tier = std::ranges::find_if(packet->tiers, hasId);
  return tier == packet->tiers.end() ? nullptr : &*tier;
}

// Discards the stored ranking of a packet, and requests the new one. Does nothing if no ranking is stored.
//
// Called when a packet opens, because the ranking then compares the players by the sizes of their shares, and no longer
// by the value that decides their tier. Also called when a new day replaces an open packet by a closed one.
void refreshRanking(const EventRedPacket& packet) {
  const bool hadRanking = g_events.mHongbaoRank.erase(packet.id) > 0;
  if (hadRanking) requestRedPacketRanking(packet.id, isOpen(packet));
}

// Handles the state of one packet. The server sends all packets with each login and with each new day. Before the
// packets of a login arrive, the client has removed the old ones.
void Recv_NET_GS_RedPackage_Send(Net::Reader& in) {
  EventRedPacket packet;
  packet.id = in.U32();
  packet.grabbed = in.U8() != 0;
  packet.amount = in.U32();  // the player's own level, combat power or recharged ingots
  packet.rank = in.U32();    // the player's rank by this amount
  in.Skip(1);                // unused
  packet.begins = in.U32();
  packet.ends = in.U32();
  packet.opens = in.U32();
  packet.closes = in.U32();

  const bool isOver = packet.begins == 0 && packet.ends == 0 && packet.opens == 0 && packet.closes == 0;
  if (isOver) return;
  const uint32_t tierCount = in.U32();
  packet.tiers = in.Records<_t_hongbao_oper_data>(tierCount);

  // If a packet was open and is closed now, a new day has begun. Yesterday's packet has the same id as the new one, so
  // it must be replaced. Otherwise, findPacket would still return yesterday's packet.
  EventRedPacket* former = findPacket(packet.id);
  const bool isNewDay = former && isOpen(*former) && !isOpen(packet);
  if (isNewDay) {
    *former = std::move(packet);
    refreshRanking(*former);
  } else {
    g_events.vHbActivity.push_back(std::move(packet));
  }
}

// Returns the name of the item or the currency that a tier gives. Returns "" if the client doesn't know it.
std::string rewardNameOf(const _t_hongbao_oper_data& tier) {
  enum RewardKind : uint8_t { Ingots = 0, Item = 1 };
  constexpr uint32_t kIngots = 56;
  if (tier.kind == Ingots) return GameString(kIngots);
  if (tier.kind == Item) return lookOf({Thing::Item, tier.itemId}).name;
  return "";
}

// Handles the share that the player has grabbed.
void Recv_NET_GS_RedPackage_Award(Net::Reader& in) {
  constexpr uint32_t kGrabbed = 483;
  const uint32_t packetId = in.U32();
  const uint32_t tierId = in.U32();
  const uint32_t share = in.U32();
  const uint32_t sharesLeft = in.U32();

  EventRedPacket* packet = findPacket(packetId);
  _t_hongbao_oper_data* tier = findTier(packet, tierId);
  if (!tier) return;
  tier->left = sharesLeft;
  packet->grabbed = true;

  // The ranking begins with the signed-in player's own record. It shows his share at once, and the other players'
  // shares when the requested ranking arrives.
  auto& ranking = g_events.mHongbaoRank[packetId];
  if (!ranking.empty()) ranking.front().amount = share;
  constexpr bool kIsOpen = true;
  requestRedPacketRanking(packetId, kIsOpen);

  const std::string reward = rewardNameOf(*tier);
  if (reward.empty()) return;
  showTip(kGrabbed, share, reward);
  openOrReplace<CHongbaoResultLayer>(reward, share);
}

// Handles the opening of a packet: from now on, players can grab their shares.
void Recv_NET_GS_RedPackage_Status(Net::Reader& in) {
  constexpr uint32_t kOpened = 487;
  constexpr uint32_t kPacketNames[] = {473, 474, 471, 472, 488, 489};  // indexed by packet id - 1
  const uint32_t packetId = in.U32();
  const bool hasOpened = in.U32() != 0;

  EventRedPacket* packet = findPacket(packetId);
  if (!packet || !hasOpened) return;
  packet->opens = 0;
  refreshRanking(*packet);

  const bool hasName = packetId >= 1 && packetId <= std::size(kPacketNames);
  showTip(kOpened, hasName ? GameString(kPacketNames[packetId - 1]) : "");
}

// Reads the ranking of a packet, stores it and returns it. The signed-in player comes first, then the best players.
const std::vector<_str_redpackage_info>& readRanking(Net::Reader& in, uint32_t packetId) {
  auto ranking = in.Records<_str_redpackage_info>(1);
  const uint8_t bestPlayerCount = in.U8();
  const auto bestPlayers = in.Records<_str_redpackage_info>(bestPlayerCount);
  ranking.insert(ranking.end(), bestPlayers.begin(), bestPlayers.end());

  auto& stored = g_events.mHongbaoRank[packetId];
  stored = std::move(ranking);
  return stored;
}

// Handles the ranking before a packet opens. It compares the players by the value that decides their tier.
void Recv_NET_GS_RedPackage_Rank_Cond(Net::Reader& in) {
  const uint32_t packetId = in.U32();
  const auto& ranking = readRanking(in, packetId);
  const int bestPlayerCount = static_cast<int>(ranking.size()) - 1;  // without the player's own record
  Logger::LogInfo("Recv_NET_GS_RedPackage_Rank_Cond %d", bestPlayerCount);
}

// Handles the ranking after a packet has opened. It compares the players by the sizes of their shares.
void Recv_NET_GS_RedPackage_Rank_Award(Net::Reader& in) {
  const uint32_t packetId = in.U32();
  const auto& ranking = readRanking(in, packetId);
  const int bestPlayerCount = static_cast<int>(ranking.size()) - 1;  // without the player's own record
  Logger::LogInfo("Recv_NET_GS_RedPackage_Rank_Award %d", bestPlayerCount);

  const bool hasShare = !ranking.empty() && ranking.front().amount != 0;
  EventRedPacket* packet = findPacket(packetId);
  if (packet && hasShare) packet->grabbed = true;
}

// Handles the number of shares that are left in a tier, because another player has grabbed one.
void Recv_NET_GS_RedPackage_Fresh_LeftCount(Net::Reader& in) {
  const uint32_t packetId = in.U32();
  const uint32_t tierId = in.U32();
  const uint32_t sharesLeft = in.U32();
  if (_t_hongbao_oper_data* tier = findTier(findPacket(packetId), tierId)) tier->left = sharesLeft;
}

// Handles a change of the player's own values, which decide his tier.
void Recv_NET_GS_RedPackage_Fresh_Condition(Net::Reader& in) {
  const uint32_t packetId = in.U32();
  EventRedPacket* packet = findPacket(packetId);
  if (!packet) return;
  packet->amount = in.U32();
  packet->rank = in.U32();
}

// The message with the sub id 0 has no known meaning.
constexpr Handler Recv_NET_GS_RedPackage_NONE = ignore;

}  // namespace

void initialize_NMT_GS_RedPackage(MessageTable& table) {
  table.Register(0, Recv_NET_GS_RedPackage_NONE);
  table.Register(1, Recv_NET_GS_RedPackage_Send);
  table.Register(2, Recv_NET_GS_RedPackage_Award);
  table.Register(3, Recv_NET_GS_RedPackage_Status);
  table.Register(4, Recv_NET_GS_RedPackage_Rank_Cond);
  table.Register(5, Recv_NET_GS_RedPackage_Rank_Award);
  table.Register(6, Recv_NET_GS_RedPackage_Fresh_LeftCount);
  table.Register(7, Recv_NET_GS_RedPackage_Fresh_Condition);
}

}  // namespace Halvorn::GameNet
