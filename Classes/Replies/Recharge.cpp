#include "Classes/Base/ScreenTools.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/Replies/Messages.h"
#include "Classes/Replies/Rewards.h"
#include "Classes/Requests/Shop.h"

// What recharges bring: the credit itself, and the gifts that come with it. Also main id 12.
namespace Halvorn::GameNet {

using Data::g_player;

namespace {

namespace texts {
constexpr uint32_t giftTaken = 221, credited = 278, firstGiftTaken = 386;
}

void Recv_NET_GS_SHOP_CHARGE(Net::Reader& in) {
  g_player.firstRecharge = in.U8();
  g_player.rechargedOffers = in.U32();
  showTip(texts::credited);
  onPaymentReported();
}

// A recharge has counted for gifts, and for what a VIP level allows each day.
void Recv_NET_GS_SHOP_VIPLVLUP(Net::Reader& in) {
  g_player.ingotAptitudeTrainingsLeft = in.U16();
  g_player.silverExplorationsLeft = in.U16();
  g_player.ingotExplorationsLeft = in.U16();
  for (Data::GiftCount& gift : g_player.gifts) {
    gift.taken = in.U8();
    gift.allowed = in.U8();
  }
}

void Recv_NET_GS_SHOP_CHARGEGIFT(Net::Reader& in) {
  const uint8_t tier = in.U8();
  for (const Reward& reward : ReadRewards(in, in.U8(), RewardStats::None, RewardRecord::Gift)) {
    addRewardByItemId(reward);
  }
  if (tier < g_player.gifts.size()) ++g_player.gifts[tier].taken;
  showTip(texts::giftTaken);
}

void Recv_Net_GS_SHOP_FIRSTCHARGEGIFT(Net::Reader& in) {
  constexpr size_t kRewards = 10;
  constexpr uint8_t kMadeAndTaken = 0x11;
  for (const Reward& reward : ReadRewards(in, kRewards, RewardStats::None, RewardRecord::Short)) {
    if (ThingKind::isObject(reward.kind)) addReward(reward);
  }
  g_player.firstRecharge |= kMadeAndTaken;
  showTip(texts::firstGiftTaken);
}

}  // namespace

void registerRecharge(MessageTable& table) {
  table.Register(5, Recv_NET_GS_SHOP_CHARGEGIFT);
  table.Register(7, Recv_NET_GS_SHOP_VIPLVLUP);
  table.Register(8, Recv_NET_GS_SHOP_CHARGE);
  table.Register(9, Recv_Net_GS_SHOP_FIRSTCHARGEGIFT);
}

}  // namespace Halvorn::GameNet
