#pragma once

#include <array>
#include <cstdint>

#include "Classes/Data/Goods.h"
#include "Classes/Data/Table.h"

// What players get for being there: login, sign-in and vitality rewards, daily tasks, and the gifts of the first days.
namespace Halvorn {

// --- Login and sign-in ---

struct SLoginRewardBaseData {
  int32_t id;
  int32_t vipLevel;  // 0 for everybody, else for exactly this level
  int32_t group;     // 1 or 2
  int32_t sequence;
  int32_t value4;
  Goods reward;  // kinds 5 to 8 are amounts
};

class CLoginRewardBaseData : public Table<SLoginRewardBaseData> {
 public:
  CLoginRewardBaseData();
  const SLoginRewardBaseData* GetRewardBaseDataByID(int32_t rewardId) const;

 private:
  void loaded(bool whole) override;
};
// All rows, in the order of the file; none after a load that failed.
extern int32_t g_mLoginRewardNum;
extern const SLoginRewardBaseData* g_pLoginRewardBaseData;

// An id with five rewards.
struct SFiveRewards {
  int32_t id;
  std::array<Goods, 5> rewards;
};
using SMonthRewardBaseData = SFiveRewards;  // by day
using _SNewServerAward = SFiveRewards;      // by day
using _SHolidayGiftData = SFiveRewards;
using _SCrazy7daysReward = SFiveRewards;  // by day

class CMonthRewardBaseData : public Table<SMonthRewardBaseData> {
 public:
  CMonthRewardBaseData();
  const SMonthRewardBaseData* GetMonthRewardBaseDataByID(int32_t day) const;

 private:
  void loaded(bool whole) override;
};
extern int32_t g_iMonthRewardNum;
extern const SMonthRewardBaseData* g_pMonthRewardBaseData;

struct _MonthSignReward {
  int8_t day;
  Goods reward;
  uint8_t doubleVipLevel;  // from which the reward is doubled
};

class MonthSignData : public Table<_MonthSignReward> {
 public:
  MonthSignData();
  const _MonthSignReward* getMonthSignDataByID(int32_t day) const;
};

// --- Vitality and daily tasks ---

struct VitalityInfoData {
  int32_t id;
  const char* name;
  int32_t points;
  int32_t minLevel, maxLevel;  // of the player
  int32_t times;
  int32_t progress;  // 1 to 100, the player's counter of the event
};

class CVitalityData : public Table<VitalityInfoData> {
 public:
  CVitalityData();
  const VitalityInfoData* getVitalityData(int32_t eventId) const;
};

struct VitalityRewardData {
  int32_t id;
  int32_t points;
  std::array<Goods, 5> rewards;
};

class CVitalityRewardData : public Table<VitalityRewardData> {
 public:
  CVitalityRewardData();
  const VitalityRewardData* getVitalityRewardData(uint32_t rewardId) const;
};

struct WelfareInfo {
  uint32_t id;
  const char* name;
  const char* description;
  int32_t times;
  int32_t value4;
  Goods reward;
  int32_t picture;
};

class CWelfareInfoData : public Table<WelfareInfo> {
 public:
  CWelfareInfoData();
  const WelfareInfo* getWelfareDetailInfo(uint32_t taskId) const;
};

// --- Gifts ---

class CNewServerAward : public Table<_SNewServerAward> {
 public:
  CNewServerAward();
  const _SNewServerAward* GetSNewServerAwardByID(int32_t day) const;
};

class CHolidayGiftData : public Table<_SHolidayGiftData> {
 public:
  CHolidayGiftData();
  const _SHolidayGiftData* GetHolidayGiftById(int32_t id) const;
};

class CCrazy7daysReward : public Table<_SCrazy7daysReward> {
 public:
  CCrazy7daysReward();
  const _SCrazy7daysReward* GetSCrazy7daysRewardByID(int32_t day) const;
};

struct _SNewCharGiftData {
  int32_t days;   // since the role was created, or since the VIP level was bought
  int32_t bonus;  // 1 experience, 2 drops, 3 silver, 4 smelting
  int32_t multiplier;
  const char* description;
};

class CNewCharGiftData : public Table<_SNewCharGiftData> {
 public:
  CNewCharGiftData();
  const _SNewCharGiftData* GetSNewCharGiftDataByDays(int32_t days) const;
};

struct SGrowGift {
  std::array<Goods, 10> goods;
};

// The last row of the file is the gift.
class CGrowGiftBaseData : public Table<SGrowGift> {
 public:
  CGrowGiftBaseData();

 private:
  void loaded(bool whole) override;
};
extern std::array<Goods, 10> g_sGrowGift;

struct SInviteAwardData {
  int32_t id;
  char title[64];
  char description[128];
  int32_t kind;     // 0 for the invited player, else for inviting
  int32_t invited;  // players required
  std::array<Goods, 4> rewards;
};

class CInviteAwardData : public Table<SInviteAwardData> {
 public:
  CInviteAwardData();
  const SInviteAwardData* GetInviteData(int32_t position) const;
};

}  // namespace Halvorn
