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

// Writes the signed-in player's share to the first free entry of `packet.shares`. Does nothing if there is none.
void addOwnShare(GameNet::_SRedPackInfo& packet, uint16_t itemId, uint32_t count) {
  const auto isFree = [](const GameNet::_SRedPackShare& share) { return share.itemId == 0; };
  const auto ownShare = std::ranges::find_if(packet.shares, isFree);
  if (ownShare == std::end(packet.shares)) return;
  ownShare->itemId = itemId;
  ownShare->count = count;
  appStrcpy(ownShare->name, Data::g_player.name.c_str());
}

// Returns the name of the player who has taken the share, and what he got. Returns "not taken yet" for a free share.
std::string shareText(const GameNet::_SRedPackShare& share) {
  const std::string itemName = lookOf({Thing::Item, static_cast<int32_t>(share.itemId)}).name;
  const bool isTaken = !itemName.empty();
  if (!isTaken) return GameString(texts::shareNotTaken);
  return formatText("%s  %sX%u", GameNet::textOf(share.name), itemName, share.count);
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
  // The player gets red packets from his wealth god, or opens them on the hub. While the popup of the wealth god is
  // open, it covers the hub. So the player has won this packet himself.
  const bool isWonByPlayer = g_pTapMammonLayer != nullptr;
  const _SRedPackData* type = isWonByPlayer ? findRedPacketType(findCurrentWealthGodLevel())
                                            : tables().redPackData.getRedPackDataByType(packet.type);
  showTitle(packet, type, isWonByPlayer);

  const int shareCount = type ? type->count : 0;
  for (size_t i = 0; i < shares_.size(); ++i) {
    shares_[i]->setVisible(static_cast<int>(i) < shareCount);
    shareTexts_[i]->setText(shareText(packet.shares[i]));
  }
}

void RedPackLayer::showTitle(const GameNet::_SRedPackInfo& packet, const _SRedPackData* type, bool isWonByPlayer) {
  constexpr float kWidthOfRibbon = 156;  // distance between the ribbon's diamonds
  const char* typeName = type ? type->text : "";
  if (isWonByPlayer) {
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
