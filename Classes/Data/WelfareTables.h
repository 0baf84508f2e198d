#pragma once

#include <array>
#include <cstdint>

#include "Classes/Data/Goods.h"
#include "Classes/Data/Table.h"

// Tables of what players receive for playing regularly: rewards for logging in and signing in, for vitality and daily
// tasks, and the gifts of the first days.
//
// Nothing uses the fields named `unused`. Their numbers are those of their first columns.
namespace Halvorn {

// --- Rewards for logging in and signing in ---

// A reward for logging in. The player collects the rewards with the same group and kind in the order of `sequence`.
struct SLoginRewardBaseData {
  int32_t id;
  int32_t vipLevel;  // required exactly, unless 0
  int32_t group;     // 1 or 2
  int32_t sequence;  // from 1
  int32_t unused4;
  Goods reward;
};

// The rewards for logging in, from PlayerReward.txt.
class CLoginRewardBaseData : public Table<SLoginRewardBaseData> {
 public:
  CLoginRewardBaseData();
  const SLoginRewardBaseData* GetRewardBaseDataByID(int32_t rewardId) const;

 private:
  void loaded(bool whole) override;
};

// All rows of CLoginRewardBaseData in the order of the file. None if the file wasn't read to its end.
extern int32_t g_mLoginRewardNum;
extern const SLoginRewardBaseData* g_pLoginRewardBaseData;

// Up to five rewards for a day or a holiday. Several tables have rows of this kind.
struct SFiveRewards {
  int32_t id;  // number of the day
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
  void loaded(bool whole) override;
};

// All rows of CMonthRewardBaseData in the order of the file. None if the file wasn't read to its end.
extern int32_t g_iMonthRewardNum;
extern const SMonthRewardBaseData* g_pMonthRewardBaseData;

// The reward for a sign-in, which the player can make once a day.
struct _MonthSignReward {
  int8_t day;  // number of the month's sign-in
  Goods reward;
  uint8_t doubleVipLevel;  // doubles the reward, unless 0
};

// The rewards for a month's sign-ins, from SignIn.txt.
class MonthSignData : public Table<_MonthSignReward> {
 public:
  MonthSignData();
  const _MonthSignReward* getMonthSignDataByID(int32_t day) const;
};

// --- Vitality: points for daily actions, which open chests ---

// An action that gives points once the player has done it often enough on a day.
struct VitalityInfoData {
  int32_t id;
  const char* name;
  int32_t points;

  // The levels of players who have the action.
  int32_t minLevel;
  int32_t maxLevel;

  int32_t times;     // required repetitions
  int32_t progress;  // number of the player's counter
};

// The actions that give vitality, from Vitality.dat.
class CVitalityData : public Table<VitalityInfoData> {
 public:
  CVitalityData();
  // Returns the row at position `eventId` - 1.
  const VitalityInfoData* getVitalityData(int32_t eventId) const;
};

// A chest that opens when the player has enough points.
struct VitalityRewardData {
  int32_t id;
  int32_t points;
  std::array<Goods, 5> rewards;
};

// The chests for vitality, from VitalityReward.dat.
class CVitalityRewardData : public Table<VitalityRewardData> {
 public:
  CVitalityRewardData();
  // Returns the row at position `rewardId` - 1.
  const VitalityRewardData* getVitalityRewardData(uint32_t rewardId) const;
};

// --- Daily tasks ---

// A task with a reward.
struct WelfareInfo {
  uint32_t id;
  const char* name;
  const char* description;
  int32_t times;  // required repetitions
  int32_t unused4;
  Goods reward;
  int32_t picture;  // number of the file plus 1
};

// The daily tasks, from DataTask.txt.
class CWelfareInfoData : public Table<WelfareInfo> {
 public:
  CWelfareInfoData();
  // Returns the task, or null. If the file has several rows with the id, the last one counts.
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

// The bonus that runs on one of the first days of a new player, or of a new VIP player.
struct _SNewCharGiftData {
  int32_t days;   // number of the day, from 1
  int32_t bonus;  // a FirstDaysBonus

  // Factor of the player's gains, or the value that FirstDaysBonus describes.
  int32_t multiplier;

  const char* description;
};

// The bonuses of the first days, from NewCharGift.txt.
class CNewCharGiftData : public Table<_SNewCharGiftData> {
 public:
  CNewCharGiftData();
  // Returns null for a day without a bonus.
  const _SNewCharGiftData* GetSNewCharGiftDataByDays(int32_t days) const;
};

// The gift for a player's second recharge.
struct SGrowGift {
  std::array<Goods, 10> goods;
};

// The gift for the second recharge, from growgift.txt. If the file has several rows, the last one counts.
class CGrowGiftBaseData : public Table<SGrowGift> {
 public:
  CGrowGiftBaseData();

 private:
  void loaded(bool whole) override;
};

extern std::array<Goods, 10> g_sGrowGift;  // from CGrowGiftBaseData

// A reward for inviting other players, or for being invited.
struct SInviteAwardData {
  int32_t id;
  char title[64];
  char description[128];
  int32_t kind;     // 0 for the invited player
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
