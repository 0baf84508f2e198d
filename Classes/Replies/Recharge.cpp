#include "Classes/Base/ScreenTools.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/Replies/Messages.h"
#include "Classes/Replies/Rewards.h"
#include "Classes/Requests/Shop.h"

// Messages about recharges, which are purchases of ingots for real money, and the gifts for them: a part of main id 12.
namespace Halvorn::GameNet {

using Data::g_player;

namespace {

namespace texts {
constexpr uint32_t giftClaimed = 221, rechargeArrived = 278, firstGiftClaimed = 386;
}

// Handles the message that the player's payment for a recharge has arrived.
void Recv_NET_GS_SHOP_CHARGE(Net::Reader& in) {
  g_player.firstRecharge = in.U8();
  g_player.rechargedOffers = in.U32();
  showTip(texts::rechargeArrived);
  onPaymentReported();
}

// Handles the numbers that can change with a recharge or a new VIP level: the trainings and explorations that the
// player has left today, and the gifts for recharges.
void Recv_NET_GS_SHOP_VIPLVLUP(Net::Reader& in) {
  g_player.ingotAptitudeTrainingsLeft = in.U16();
  g_player.silverExplorationsLeft = in.U16();
  g_player.ingotExplorationsLeft = in.U16();
  for (Data::GiftCount& gift : g_player.gifts) {
    gift.taken = in.U8();
    gift.allowed = in.U8();
  }
}

// Handles the reply after the player has claimed a gift for recharges. There are several tiers of these gifts.
void Recv_NET_GS_SHOP_CHARGEGIFT(Net::Reader& in) {
  const uint8_t tier = in.U8();
  const uint8_t rewardCount = in.U8();
  for (const Reward& reward : ReadRewards(in, rewardCount, RewardStats::None, RewardRecord::Gift)) {
    addRewardByItemId(reward);
  }
  if (tier < g_player.gifts.size()) ++g_player.gifts[tier].taken;
  showTip(texts::giftClaimed);
}

// Handles the reply after the player has claimed the gift for his first recharge.
void Recv_Net_GS_SHOP_FIRSTCHARGEGIFT(Net::Reader& in) {
  constexpr size_t kRecords = 10;  // unused records are empty
  constexpr uint8_t kClaimed = 0x01, kRecharged = 0x10;
  addObjects(ReadRewards(in, kRecords, RewardStats::None, RewardRecord::Short));
  g_player.firstRecharge |= kRecharged | kClaimed;
  showTip(texts::firstGiftClaimed);
}

}  // namespace

void registerRecharge(MessageTable& table) {
  table.Register(5, Recv_NET_GS_SHOP_CHARGEGIFT);
  table.Register(7, Recv_NET_GS_SHOP_VIPLVLUP);
  table.Register(8, Recv_NET_GS_SHOP_CHARGE);
  table.Register(9, Recv_Net_GS_SHOP_FIRSTCHARGEGIFT);
}

}  // namespace Halvorn::GameNet
