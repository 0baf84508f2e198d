#include "Classes/UI/Events/RedPackLayer.h"

#include <algorithm>

#include "Classes/Base/ScreenTools.h"
#include "Classes/Core/Memory.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Events.h"
#include "Classes/UI/Events/MammonRules.h"
#include "Classes/UI/Events/TapMammonLayer.h"

namespace Halvorn {
namespace {

using Data::g_events;

namespace texts {
constexpr uint32_t received = 777, packetOfPlayer = 1465, shareNotTaken = 1467, ownPacket = 1468;
}

// Adds the signed-in player's share to the packet's record. Does nothing if players have taken all shares in the
// record.
void addOwnShare(GameNet::_SRedPackInfo& packet, uint16_t itemId, uint32_t count) {
  const auto isLeft = [](const GameNet::_SRedPackShare& share) { return share.itemId == 0; };
  const auto ownShare = std::ranges::find_if(packet.shares, isLeft);
  if (ownShare == std::end(packet.shares)) return;
  ownShare->itemId = itemId;
  ownShare->count = count;
  appStrcpy(ownShare->name, Data::g_player.name.c_str());
}

// Returns the number of red packets that the player can still open today.
int64_t packetsLeftToday() {
  const _MammonsBase* level = findCurrentWealthGodLevel();
  if (!level) return 0;
  const int64_t openedPackets = g_events.sMamonInfo.grabbed;
  return std::max<int64_t>(0, allowedRedPackets(*level) - openedPackets);
}

}  // namespace

void RedPackLayer::Initialize(uint16_t itemId, uint32_t count, const GameNet::_SRedPackInfo& packet) {
  GameNet::_SRedPackInfo openedPacket = packet;
  addOwnShare(openedPacket, itemId, count);
  showReciever(openedPacket);
  lb_leaveTimes->setText(std::to_string(packetsLeftToday()));
  showOwnShare(itemId, count);
}

// Shows the title, and the shares of all players.
void RedPackLayer::showReciever(const GameNet::_SRedPackInfo& packet) {
  // If the popup of the wealth god is open, the player has won this packet himself: he can't have opened it on the hub,
  // because that popup covers the hub.
  const bool isOwn = g_pTapMammonLayer != nullptr;
  const _SRedPackData* type =
      isOwn ? findRedPacketType(findCurrentWealthGodLevel()) : tables().redPackData.getRedPackDataByType(packet.type);
  showTitle(packet, type, isOwn);

  const int shareCount = type ? type->count : 0;  // shares of the packet, also those that nobody has taken yet
  for (size_t i = 0; i < shares_.size(); ++i) {
    const GameNet::_SRedPackShare& share = packet.shares[i];
    const std::string itemName = lookOf({Thing::Item, static_cast<int32_t>(share.itemId)}).name;
    const bool isTaken = !itemName.empty();
    shares_[i]->setVisible(static_cast<int>(i) < shareCount);
    shareTexts_[i]->setText(isTaken ? formatText("%s  %sX%u", GameNet::textOf(share.name), itemName, share.count)
                                    : GameString(texts::shareNotTaken));
  }
}

void RedPackLayer::showTitle(const GameNet::_SRedPackInfo& packet, const _SRedPackData* type, bool isOwn) {
  constexpr float kWidthOfRibbon = 156;  // distance between the ribbon's diamonds
  const char* typeName = type ? type->text : "";
  if (isOwn) {
    setText(m_pTitle, texts::ownPacket, typeName);
  } else {
    setText(m_pTitle, texts::packetOfPlayer, GameNet::textOf(packet.sender), typeName);
  }
  shrinkToWidth(m_pTitle, kWidthOfRibbon);
}

// Shows the player's share in the popup and as a tip. Shows nothing if the client doesn't know the item.
void RedPackLayer::showOwnShare(uint16_t itemId, uint32_t count) {
  const Thing share{Thing::Item, itemId, count};
  const std::string itemName = lookOf(share).name;
  if (itemName.empty()) return;
  showThing(bg_goods_rect, share);
  lb_goods_name->setText(formatText("%sX%u", itemName, count));
  ShowSystemTips(formatText("%s %s*%u", GameString(texts::received), itemName, count));
}

}  // namespace Halvorn
