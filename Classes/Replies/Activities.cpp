/*
 * Stores what the server reports about three activities: races with goals, invitations, and red
 * packets with tiers and a ranking. Each handler reads its message strictly front to back, finds
 * the matching race or packet by id, and updates it in g_player or g_events. Since replies refer
 * to a packet only by id, the red packet handlers share lookups that give null for an unknown id.
 * The functions at the end enter the handlers in the message tables.
 */
#include <algorithm>
#include <utility>

#include "Classes/Base/ScreenTools.h"
#include "Classes/Core/Logger.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/ExchangeSort.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Events.h"
#include "Classes/Replies/AwaitedScreens.h"
#include "Classes/Replies/Messages.h"
#include "Classes/Requests/Activities.h"
#include "Classes/UI/Events/HongbaoResultLayer.h"

namespace Halvorn::GameNet {

namespace {

using Data::EventRedPacket;
using Data::g_events;
using Data::g_player;

namespace texts {
constexpr uint32_t claimed = 425, notClaimed = 426, grabbed = 483, opened = 487, currency = 56;
}

// --- Races ---

constexpr size_t kNameSize = 24;

void Recv_NET_GS_OPER_Send(Net::Reader& in) {
  constexpr int kEvents = 10;
  for (int id = 0; id < kEvents; ++id) {
    // Both values are read before the lookup, so an unknown race doesn't shift the reading of the
    // next one.
    const auto claimed = in.U32();
    const int32_t timeLeft = in.I32();
    if (Data::ServerRace* event = g_player.GetServerRace(id)) {
      event->claimed = claimed;
      event->timeLeft = timeLeft;
    }
  }
  g_player.LoadKfHuodongRewardState();
  const int16_t events = in.I16();
  for (int i = 0; i < events && in.Left() > 0; ++i) {
    const int32_t running = in.I32(), id = in.I32(), goals = in.I32();
    Data::ServerRace* event = g_player.GetServerRace(id);
    if (!event) {
      // The goals of an unknown race must be passed over to reach the next race. Each takes 28
      // bytes, so 3 goals skip 84. A negative number counts as 0, and the skip ends with the body
      // at the latest.
      in.Skip(std::min<size_t>(in.Left(), (4 + kNameSize) * static_cast<size_t>(std::max(goals, 0))));
      continue;
    }
    event->running = running;
    event->placesLeft.clear();  // the list comes anew when a lost connection is back
    event->firstPlayers.clear();
    for (int32_t goal = 0; goal < goals && in.Left() >= 4 + kNameSize; ++goal) {
      g_player.AddKfHuodongLeftNum(id - 1, in.I32());
      g_player.AddKfHuodongFirstName(id - 1, in.Text(kNameSize));
    }
  }
}

// Races count from 1 and rows from 0: race 3 has row 2. Zero and negative numbers all become -1.
constexpr int32_t rowOf(int32_t race) { return race > 0 ? race - 1 : -1; }

// Reads one goal of 28 bytes, the number before the name. Two statements keep that order, which
// the arguments of a single call wouldn't guarantee.
void setGoal(int32_t race, int32_t column, Net::Reader& in) {
  g_player.SetKfHuodongLeftNum(rowOf(race), column, in.I32());
  g_player.SetKfHuodongFirstName(rowOf(race), column, in.Text(kNameSize));
}

// The result of the claim comes after the race's goals, so the goals are read even if the race is
// unknown.
void Recv_NET_GS_OPER_Award(Net::Reader& in) {
  const int32_t running = in.I32(), race = in.I32(), goals = in.I32();
  Data::ServerRace* event = g_player.GetServerRace(race);
  if (event) event->running = running;
  for (int32_t goal = 0; goal < goals && in.Left() >= 4 + kNameSize; ++goal) {
    setGoal(race, goal, in);
  }
  const bool claimed = in.I32() != 0;
  const int32_t column = in.I32();
  showTip(claimed ? texts::claimed : texts::notClaimed);
  if (claimed && event && column >= 0) {
    // One bit stands for each column: column 2 adds 4. A shift by 32 or more would be undefined
    // for this type, so higher columns are recorded only by the call below.
    if (column < 32) event->claimed |= 1u << column;
    g_player.SetKfHuodongRewardState(race - 1, column, 1);
  }
}

void Recv_NET_GS_OPER_Status(Net::Reader& in) {
  Data::ServerRace* event = g_player.GetServerRace(in.I32());
  if (event) event->running = in.I32();
}

void Recv_NET_GS_OPER_Fresh_AwardTimes(Net::Reader& in) {
  const int32_t race = in.I32(), column = in.I32();
  setGoal(race, column, in);
}

// --- Invitations ---

void Recv_NET_GS_Invate_Info(Net::Reader& in) {
  in.Skip(24);
  // A zero leaves the flag as it is, because another message may already have set it.
  if (in.I32() != 0) g_events.haveInviter = true;
  // Without the lower limit, a negative number would turn into a huge size.
  g_events.inviterList = in.Records<_str_invitation_info>(static_cast<size_t>(std::max(0, in.I32())));
  exchangeSort(g_events.inviterList, [](const auto& one, const auto& other) { return one.level < other.level; });
}

void Recv_NET_GS_Invate_Level(Net::Reader& in) {
  g_events.inviteLowerLevel = in.I32();
  g_events.inviteHigherLevel = in.I32();
}

constexpr int32_t kForTheInvited = 0;  // the award for who has named his inviter

void Recv_NET_GS_Invate_Push_Award(Net::Reader& in) {
  const int32_t award = in.I32();
  g_events.InviterAwardStatus.push_back(award);
  if (award == kForTheInvited) g_events.haveInviter = true;
}

void Recv_NET_GS_Invate_Award(Net::Reader& in) {
  const int32_t award = in.I32();
  const bool claimed = in.I32() != 0;
  showTip(claimed ? texts::claimed : texts::notClaimed);
  auto& claimable = g_events.InviterAwardStatus;
  const auto place = std::ranges::find(claimable, award);
  // A refused claim, or an award that isn't in the list, changes nothing beyond the tip.
  if (!claimed || place == claimable.end()) return;
  claimable.erase(place);
  if (award == kForTheInvited) g_events.haveInviter = true;
}

// --- Red packets ---

EventRedPacket* packetOf(uint32_t id) {
  // The result points into the vector, so it mustn't be used after a packet has been added. If
  // several packets have the same id, the first one is found.
  const auto packet = std::ranges::find(g_events.vHbActivity, id, &EventRedPacket::id);
  return packet == g_events.vHbActivity.end() ? nullptr : &*packet;
}

_t_hongbao_oper_data* tierOf(EventRedPacket& packet, uint32_t id) {
  const auto tier = std::ranges::find_if(packet.tiers, [&](const auto& one) { return one.id == id; });
  return tier == packet.tiers.end() ? nullptr : &*tier;
}

// Who has seen the ranking gets the one that counts now.
void renewRanking(const EventRedPacket& packet) {
  // The erase tells whether a ranking was stored. If none was, nothing is requested. The second
  // argument is true once the packet is open, so callers must update `opens` first.
  if (g_events.mHongbaoRank.erase(packet.id) > 0) requestRedPacketRanking(packet.id, packet.opens == 0);
}

void Recv_NET_GS_RedPackage_Send(Net::Reader& in) {
  // Initializers in braces are evaluated from left to right, so the fields are read in the order
  // of the message.
  EventRedPacket packet{.id = in.U32(), .grabbed = in.U8() != 0, .amount = in.U32(), .rank = in.U32()};
  in.Skip(1);
  for (uint32_t* countdown : {&packet.begins, &packet.ends, &packet.opens, &packet.closes}) {
    *countdown = in.U32();
  }
  // A packet without any countdown is dropped, and a stored one with the same id stays unchanged.
  if (packet.begins == 0 && packet.ends == 0 && packet.opens == 0 && packet.closes == 0) return;
  packet.tiers = in.Records<_t_hongbao_oper_data>(in.U32());
  // What was open and is to open again has begun anew. Replies would go on finding the old one.
  if (EventRedPacket* old = packetOf(packet.id); old && old->opens == 0 && packet.opens > 0) {
    *old = std::move(packet);
    // The new data is now in the old place, and `packet` has been moved from.
    renewRanking(*old);
  } else {
    g_events.vHbActivity.push_back(std::move(packet));
  }
}

void Recv_NET_GS_RedPackage_Award(Net::Reader& in) {
  EventRedPacket* packet = packetOf(in.U32());
  // The tier's id is read only if the packet is known. Otherwise the handler ends at the next
  // line, so the unread rest doesn't matter.
  _t_hongbao_oper_data* tier = packet ? tierOf(*packet, in.U32()) : nullptr;
  if (!tier) return;
  const uint32_t amount = in.U32();
  tier->left = in.U32();
  packet->grabbed = true;
  // The first entry is the player's own, see readRanking. The index creates an empty ranking if
  // none is stored, hence the check.
  if (auto& ranking = g_events.mHongbaoRank[packet->id]; !ranking.empty()) ranking.front().amount = amount;
  requestRedPacketRanking(packet->id, true);

  constexpr uint8_t kItem = 1;
  if (tier->kind > kItem) return;
  const std::string name = tier->kind == kItem ? lookOf({Thing::Item, tier->itemId}).name : GameString(texts::currency);
  if (name.empty()) return;
  showTip(texts::grabbed, amount, name);
  openOrReplace<CHongbaoResultLayer>(name, amount);
}

void Recv_NET_GS_RedPackage_Status(Net::Reader& in) {
  constexpr uint32_t kNames[] = {473, 474, 471, 472, 488, 489};
  EventRedPacket* packet = packetOf(in.U32());
  if (!packet || in.U32() == 0) return;
  // This must precede renewRanking, which derives its request from `opens`.
  packet->opens = 0;
  renewRanking(*packet);
  // Packet 1 takes the first name and packet 6 the last. Id 0 must be excluded, because
  // subtracting 1 would wrap around.
  const bool isNamed = packet->id >= 1 && packet->id <= std::size(kNames);
  showTip(texts::opened, isNamed ? GameString(kNames[packet->id - 1]) : "");
}

// The message gives one entry for the player, then a count and the other entries. The player's
// stays in front, where the handlers look for his amount.
uint32_t readRanking(Net::Reader& in) {
  const uint32_t id = in.U32();
  auto ranking = in.Records<_str_redpackage_info>(1);
  const auto others = in.Records<_str_redpackage_info>(in.U8());
  ranking.insert(ranking.end(), others.begin(), others.end());
  g_events.mHongbaoRank[id] = std::move(ranking);
  return id;
}

void Recv_NET_GS_RedPackage_Rank_Cond(Net::Reader& in) {
  const uint32_t id = readRanking(in);
  Logger::LogInfo("Recv_NET_GS_RedPackage_Rank_Cond %d", static_cast<int>(g_events.mHongbaoRank[id].size()) - 1);
}

void Recv_NET_GS_RedPackage_Rank_Award(Net::Reader& in) {
  const uint32_t id = readRanking(in);
  const auto& ranking = g_events.mHongbaoRank[id];
  Logger::LogInfo("Recv_NET_GS_RedPackage_Rank_Award %d", static_cast<int>(ranking.size()) - 1);
  // An amount other than 0 in the player's own entry shows that he has already grabbed something.
  // An amount of 0 doesn't reset the flag.
  if (EventRedPacket* packet = packetOf(id); packet && !ranking.empty() && ranking.front().amount != 0) {
    packet->grabbed = true;
  }
}

void Recv_NET_GS_RedPackage_Fresh_LeftCount(Net::Reader& in) {
  EventRedPacket* packet = packetOf(in.U32());
  if (!packet) return;
  if (_t_hongbao_oper_data* tier = tierOf(*packet, in.U32())) tier->left = in.U32();
}

void Recv_NET_GS_RedPackage_Fresh_Condition(Net::Reader& in) {
  EventRedPacket* packet = packetOf(in.U32());
  if (!packet) return;
  packet->amount = in.U32();
  packet->rank = in.U32();
}

constexpr Handler Recv_NET_GS_Invate_Valid = ignore, Recv_NET_GS_RedPackage_NONE = ignore;

}  // namespace

// Sub ids count within one table only: 1 means the list of races here, but the invitation levels
// or a new red packet in the tables below.
void initialize_NMT_GS_Oper(MessageTable& table) {
  table.Register(1, Recv_NET_GS_OPER_Send);
  table.Register(2, Recv_NET_GS_OPER_Award);
  table.Register(3, Recv_NET_GS_OPER_Status);
  table.Register(4, Recv_NET_GS_OPER_Fresh_AwardTimes);
}

void initialize_NMT_GS_INVATE(MessageTable& table) {
  table.Register(0, Recv_NET_GS_Invate_Info);
  table.Register(1, Recv_NET_GS_Invate_Level);
  table.Register(2, Recv_NET_GS_Invate_Valid);
  table.Register(3, Recv_NET_GS_Invate_Push_Award);
  table.Register(4, Recv_NET_GS_Invate_Award);
}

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
