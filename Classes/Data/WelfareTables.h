#pragma once

#include <array>
#include <cstdint>

#include "Classes/Data/Goods.h"
#include "Classes/Data/Table.h"

// Tables of what players receive for playing regularly: rewards for logging in and signing in, for vitality and daily
// tasks, and the gifts of the first days.
//
// Fields such as `unused3` store columns that nothing uses.
namespace Halvorn {

// --- Rewards for logging in and signing in ---

// A reward for logging in. The rewards with the same `group` and the same kind of goods form a series, from which the
// player collects one after the other.
struct SLoginRewardBaseData {
  int32_t id;
  int32_t group;     // 1 or 2
  int32_t sequence;  // position in the series, from 1

  // 0 for all players, otherwise only for players with exactly this VIP level.
  int32_t vipLevel;

  Goods reward;  // kinds up to ThingKind::Energy
  int32_t unused4;
};

// The rewards for logging in, from PlayerReward.txt.
class CLoginRewardBaseData : public Table<SLoginRewardBaseData> {
 public:
  CLoginRewardBaseData();
  const SLoginRewardBaseData* GetRewardBaseDataByID(int32_t rewardId) const;

 private:
  void onLoaded(bool isComplete) override;
};

// The rows of CLoginRewardBaseData: their number, and the first one. 0 and null if the file wasn't read to its end.
extern int32_t g_mLoginRewardNum;
extern const SLoginRewardBaseData* g_pLoginRewardBaseData;

// Up to five rewards for a day or a holiday. This is the row of several tables.
struct SFiveRewards {
  int32_t id;  // number of the day or holiday
  std::array<Goods, 5> rewards;
};
using SMonthRewardBaseData = SFiveRewards;
using _SNewServerAward = SFiveRewards;
using _SHolidayGiftData = SFiveRewards;
using _SCrazy7daysReward = SFiveRewards;

// The rewards of thirty days, from 30daysReward.txt.
class CMonthRewardBaseData : public Table<SMonthRewardBaseData> {
 public:
  CMonthRewardBaseData();
  const SMonthRewardBaseData* GetMonthRewardBaseDataByID(int32_t day) const;

 private:
  void onLoaded(bool isComplete) override;
};

// The rows of CMonthRewardBaseData: their number, and the first one. 0 and null if the file wasn't read to its end.
extern int32_t g_iMonthRewardNum;
extern const SMonthRewardBaseData* g_pMonthRewardBaseData;

// The reward for a sign-in. The player can sign in once a day.
struct _MonthSignReward {
  int8_t day;  // number of the month's sign-in
  Goods reward;

  // VIP level from which the player gets the reward twice. 0 if nobody does.
  uint8_t doubleVipLevel;
};

// The rewards for a month's sign-ins, from SignIn.txt.
class MonthSignData : public Table<_MonthSignReward> {
 public:
  MonthSignData();
  const _MonthSignReward* getMonthSignDataByID(int32_t day) const;
};

// --- Vitality ---

// A daily action. A player who has done it `times` times on a day gets vitality points.
struct VitalityInfoData {
  int32_t id;
  const char* name;
  int32_t points;
  int32_t times;

  // Only players of the levels `minLevel` to `maxLevel` have this action.
  int32_t minLevel;
  int32_t maxLevel;

  int32_t dailyAction;  // number of the action's counter, from 1
};

// The daily actions, from Vitality.dat.
class CVitalityData : public Table<VitalityInfoData> {
 public:
  CVitalityData();
  // Returns the `number`-th action. The first one has the number 1.
  const VitalityInfoData* getVitalityData(int32_t number) const;
};

// A chest that a player can open once a day, as soon as he has enough vitality points.
struct VitalityRewardData {
  int32_t id;
  int32_t points;  // required, but not spent
  std::array<Goods, 5> rewards;
};

// The chests for vitality, from VitalityReward.dat.
class CVitalityRewardData : public Table<VitalityRewardData> {
 public:
  CVitalityRewardData();
  // Returns the `number`-th chest. The first one has the number 1.
  const VitalityRewardData* getVitalityRewardData(uint32_t number) const;
};

// --- Daily tasks ---

// A daily task. A player who has done it `times` times on a day gets the reward.
struct WelfareInfo {
  uint32_t id;
  const char* name;
  const char* description;
  int32_t picture;  // number in the file name, plus 1
  int32_t times;
  Goods reward;
  int32_t unused4;
};

// The daily tasks, from DataTask.txt.
class CWelfareInfoData : public Table<WelfareInfo> {
 public:
  CWelfareInfoData();
  // Returns the task, or null if the table lacks it.
  const WelfareInfo* getWelfareDetailInfo(uint32_t taskId) const;
};

// --- Gifts ---

// The gifts for the first days of a new server, from newServerAward.txt.
class CNewServerAward : public Table<_SNewServerAward> {
 public:
  CNewServerAward();
  const _SNewServerAward* GetSNewServerAwardByID(int32_t day) const;
};

// The gifts for holidays, from HolidayGift.txt.
class CHolidayGiftData : public Table<_SHolidayGiftData> {
 public:
  CHolidayGiftData();
  const _SHolidayGiftData* GetHolidayGiftById(int32_t id) const;
};

// The gifts for a new player's first seven days, from Crazy7daysReward.txt.
class CCrazy7daysReward : public Table<_SCrazy7daysReward> {
 public:
  CCrazy7daysReward();
  const _SCrazy7daysReward* GetSCrazy7daysRewardByID(int32_t day) const;
};

// The bonus for one of a new player's first days. The same bonuses apply again when he becomes a VIP player.
struct _SNewCharGiftData {
  int32_t days;   // number of the day, from 1
  int32_t bonus;  // a FirstDaysBonus

  // Depends on the bonus: the factor of the player's gains, the divisor of his costs, or the price of a quick battle.
  int32_t multiplier;

  const char* description;
};

// The bonuses of the first days, from NewCharGift.txt.
class CNewCharGiftData : public Table<_SNewCharGiftData> {
 public:
  CNewCharGiftData();
  // Returns null if the day has no bonus.
  const _SNewCharGiftData* GetSNewCharGiftDataByDays(int32_t days) const;
};

// The gift for a player's second recharge.
struct SGrowGift {
  std::array<Goods, 10> goods;
};

// The gift for the second recharge, from growgift.txt.
class CGrowGiftBaseData : public Table<SGrowGift> {
 public:
  CGrowGiftBaseData();

 private:
  void onLoaded(bool isComplete) override;
};

extern std::array<Goods, 10> g_sGrowGift;  // last row of CGrowGiftBaseData

// A reward for a player who has invited others, or for an invited player.
struct SInviteAwardData {
  int32_t id;
  char title[64];
  char description[128];
  int32_t kind;     // 0 if the reward is for an invited player
  int32_t invited;  // required number of invited players
  std::array<Goods, 4> rewards;
};

// The rewards for invitations, from InviteAward.dat.
class CInviteAwardData : public Table<SInviteAwardData> {
 public:
  CInviteAwardData();
  const SInviteAwardData* GetInviteData(int32_t position) const;
};

}  // namespace Halvorn
