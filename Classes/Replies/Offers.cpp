#include <vector>

#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Events.h"
#include "Classes/Replies/Messages.h"
#include "Classes/Replies/Rewards.h"

// Messages about cards, VIP rewards, gifts and bonuses: a part of main id 2.
namespace Halvorn::GameNet {

using Data::g_events;
using Data::g_player;

namespace {

namespace texts {
constexpr uint32_t claimed = 386, bought = 797, exchanged = 1432, dailyVipReward = 1481;
}

// --- Cards: a player who has bought one can claim ingots each day ---

// Handles the reply after the player has claimed today's ingots of the month card or the week card.
void Recv_NGL_VipCardAward(Net::Reader& in) {
  constexpr uint16_t kClaimedToday = 0x100;  // bit 8; the bits below it contain the number of days left
  const uint8_t cardIndex = in.U8();
  const int8_t daysLeft = in.I8();
  if (cardIndex >= g_player.vipCards.size()) return;
  g_player.vipCards[cardIndex] = static_cast<uint16_t>(daysLeft | kClaimedToday);
}

// Handles the state of the month card and the week card.
void Recv_NGL_VipCardInfo(Net::Reader& in) {
  for (uint16_t& card : g_player.vipCards) {
    card = in.U16();
  }
}

// Handles the state of the supreme card, which never expires.
void Recv_NGL_SupermacyCardInfo(Net::Reader& in) { g_player.supremeCard = in.U8(); }

// Handles the reply after the player has claimed today's ingots of the supreme card.
void Recv_NGL_SupermacyCardrAward(Net::Reader&) {
  constexpr uint8_t kClaimedToday = 2;  // bit 1
  g_player.supremeCard |= kClaimedToday;
}

// --- VIP rewards ---

// Handles the reply after the player has claimed the daily VIP reward. The server has already sent the new balances, so
// this handler only shows a tip with the two amounts. The reply contains only the silver, because the ingots depend
// only on the VIP level.
void Recv_NGL_DailyVipAward(Net::Reader& in) {
  const uint32_t silver = in.U32();
  g_player.isDailyVipRewardClaimed = 1;

  const size_t vipLevel = g_player.vipLevel;
  const int32_t ingots = vipLevel < Data::awardInGotArry.size() ? Data::awardInGotArry[vipLevel] : 0;
  showTip(texts::dailyVipReward, ingots, silver);
}

// Handles the reply after the player has bought the gift for a VIP level. The message also contains the things in the
// gift.
void Recv_NGL_VipGiftAward(Net::Reader& in) {
  constexpr uint8_t kBits = 32;  // bits in vipGifts
  const uint8_t vipLevel = in.U8();
  if (vipLevel < kBits) g_player.vipGifts |= 1u << vipLevel;

  const uint8_t rewardCount = in.U8();
  addObjects(ReadRewards(in, rewardCount, RewardStats::AfterEachEquipment));
  showTip(texts::bought);
}

// --- Gifts and bonuses of the first days ---

// Handles the reply after the player has claimed a gift for one of the server's first days.
void Recv_NGL_NewServerAward(Net::Reader& in) {
  g_player.newServerAward = in.U8();
  addItemsAndEquipment(in);
  showTip(texts::claimed);
}

// On each day of a player's first week, he has another bonus, such as twice the experience. The same bonuses apply
// again in his first week as a VIP. The days of both weeks are numbered from 1.

// Returns whether a day belongs to the first week.
bool isBonusDay(int32_t day) { return day >= 1 && day <= 7; }

// Returns the id of the bonus on a day of the first week. Returns 0 if the day has no bonus, or is after this week.
int32_t bonusOfDay(int32_t day) {
  const auto* row = isBonusDay(day) ? tables().newCharGiftData.GetSNewCharGiftDataByDays(day) : nullptr;
  return row ? row->bonus : 0;
}

// Handles the number of days since the player has created his role, counted from 1.
void Recv_NGL_NewCharDays(Net::Reader& in) {
  const int32_t day = in.I32();
  g_events.NewCharDays = isBonusDay(day) ? day : 0;
  g_events.ServerBufId = bonusOfDay(day);
}

// Handles the number of days since the player has become a VIP, counted from 1. He gets the bonus of a day only if his
// VIP level is at least as high as this number.
void Recv_NGL_OpenVipDays(Net::Reader& in) {
  const int32_t day = in.I32();
  g_events.OpenVipDays = isBonusDay(day) ? day : 0;
  g_events.OpenVipBufId = g_player.vipLevel >= day ? bonusOfDay(day) : 0;
}

// --- Recharges: purchases of ingots for real money ---

// Handles the state of the gift for a second recharge.
void Recv_NGL_GrowGiftInfo(Net::Reader& in) { g_player.growGift = in.U8(); }

// Handles the reply after the player has claimed the gift for a second recharge.
void Recv_NGL_GrowGiftAward(Net::Reader& in) {
  constexpr size_t kRecords = 10;  // unused records are empty
  constexpr uint8_t kClaimed = 2;
  addObjects(ReadRewards(in, kRecords, RewardStats::None, RewardRecord::Short));
  g_player.growGift = kClaimed;
  showTip(texts::claimed);
}

// Handles the state of the event in which the first purchase of each recharge offer brings three times the ingots.
void Recv_NGL_TripleChargeInfo(Net::Reader& in) {
  g_events.isTripleActOpen = in.U8() != 0;
  g_events.iTripleChargeFlag = in.I32();
}

// Handles the reply after the player has exchanged glint, the currency of the platform that sells the game, for ingots.
// The new balances arrive in another message.
void Recv_NGL_ExchangeGlint(Net::Reader&) { showTip(texts::exchanged); }

// --- Holidays ---

// State of the holiday gifts. The client ignores it, because no page shows these gifts.
constexpr Handler Recv_NGL_HolidayGiftInfo = ignore;

// Handles a holiday gift.
void Recv_NGL_HolidayGiftAward(Net::Reader& in) {
  addItemsAndEquipment(in);
  showTip(texts::claimed);
}

}  // namespace

void registerOffers(MessageTable& table) {
  table.Register(39, Recv_NGL_VipCardAward);
  table.Register(40, Recv_NGL_VipCardInfo);
  table.Register(43, Recv_NGL_DailyVipAward);
  table.Register(44, Recv_NGL_VipGiftAward);
  table.Register(45, Recv_NGL_NewServerAward);
  table.Register(46, Recv_NGL_NewCharDays);
  table.Register(49, Recv_NGL_OpenVipDays);
  table.Register(50, Recv_NGL_TripleChargeInfo);
  table.Register(51, Recv_NGL_HolidayGiftInfo);
  table.Register(52, Recv_NGL_HolidayGiftAward);
  table.Register(57, Recv_NGL_SupermacyCardInfo);
  table.Register(58, Recv_NGL_SupermacyCardrAward);
  table.Register(59, Recv_NGL_GrowGiftInfo);
  table.Register(60, Recv_NGL_GrowGiftAward);
  table.Register(61, Recv_NGL_ExchangeGlint);
}

}  // namespace Halvorn::GameNet
