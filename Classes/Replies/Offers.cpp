#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Events.h"
#include "Classes/Replies/Messages.h"
#include "Classes/Replies/Rewards.h"

// Cards, VIP awards, and the gifts of the first days: what main id 2 tells of them.
namespace Halvorn::GameNet {

using Data::g_events;
using Data::g_player;

namespace {

namespace texts {
constexpr uint32_t claimed = 386, vipGift = 797, exchanged = 1432, dailyVip = 1481;
}

constexpr uint16_t kShareTaken = 0x100;
constexpr int32_t kBonusDays = 7;

void creditObjects(const std::vector<Reward>& rewards) {
  for (const Reward& reward : rewards) {
    if (ThingKind::isObject(reward.kind)) addReward(reward);
  }
}

// --- Cards and VIP ---

void Recv_NGL_VipCardAward(Net::Reader& in) {
  const uint8_t card = in.U8();
  const int16_t daysLeft = in.I8();
  if (card < g_player.vipCards.size()) g_player.vipCards[card] = static_cast<uint16_t>(daysLeft | kShareTaken);
}

void Recv_NGL_VipCardInfo(Net::Reader& in) {
  for (uint16_t& card : g_player.vipCards) {
    card = in.U16();
  }
}

void Recv_NGL_SupermacyCardInfo(Net::Reader& in) { g_player.supremacyCard = in.U8(); }

void Recv_NGL_SupermacyCardrAward(Net::Reader&) {
  constexpr uint8_t kTaken = 2;
  g_player.supremacyCard |= kTaken;
}

void Recv_NGL_DailyVipAward(Net::Reader& in) {
  const uint32_t silver = in.U32();
  g_player.isDailyVipRewardClaimed = 1;
  const size_t level = g_player.vipLevel;
  showTip(texts::dailyVip, level < Data::awardInGotArry.size() ? Data::awardInGotArry[level] : 0, silver);
}

void Recv_NGL_VipGiftAward(Net::Reader& in) {
  const uint8_t level = in.U8();
  if (level < 32) g_player.vipGifts |= 1u << level;
  creditObjects(ReadRewards(in, in.U8(), RewardStats::AfterEachEquipment));
  showTip(texts::vipGift);
}

// --- The first days ---

void Recv_NGL_NewServerAward(Net::Reader& in) {
  g_player.newServerAward = in.U8();
  addItemsAndEquipment(in);
  showTip(texts::claimed);
}

const _SNewCharGiftData* bonusOf(int32_t day) {
  if (day < 1 || day > kBonusDays) return nullptr;
  return tables().newCharGiftData.GetSNewCharGiftDataByDays(day);
}

void Recv_NGL_NewCharDays(Net::Reader& in) {
  const int32_t day = in.I32();
  const _SNewCharGiftData* row = bonusOf(day);
  g_events.NewCharDays = day >= 1 && day <= kBonusDays ? day : 0;
  g_events.ServerBufId = row ? row->bonus : 0;
}

void Recv_NGL_OpenVipDays(Net::Reader& in) {
  const int32_t day = in.I32();
  const _SNewCharGiftData* row = bonusOf(day);
  g_events.OpenVipDays = day >= 1 && day <= kBonusDays ? day : 0;
  g_events.OpenVipBufId = row && g_player.vipLevel >= day ? row->bonus : 0;
}

void Recv_NGL_GrowGiftInfo(Net::Reader& in) { g_player.growGift = in.U8(); }

void Recv_NGL_GrowGiftAward(Net::Reader& in) {
  constexpr size_t kRewards = 10;
  constexpr uint8_t kTaken = 2;
  creditObjects(ReadRewards(in, kRewards, RewardStats::None, RewardRecord::Short));
  g_player.growGift = kTaken;
  showTip(texts::claimed);
}

// --- Recharge offers, holidays, and the partner's currency ---

void Recv_NGL_TripleChargeInfo(Net::Reader& in) {
  g_events.isTripleActOpen = in.U8() != 0;
  g_events.iTripleChargeFlag = in.I32();
}

void Recv_NGL_HolidayGiftInfo(Net::Reader& in) {
  in.U8();   // the day, and
  in.I32();  // its gifts: no page shows them
}

void Recv_NGL_HolidayGiftAward(Net::Reader& in) {
  addItemsAndEquipment(in);
  showTip(texts::claimed);
}

void Recv_NGL_ExchangeGlint(Net::Reader&) { showTip(texts::exchanged); }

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
