#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "Classes/Data/Goods.h"
#include "Classes/Data/Table.h"

// Bosses, noble houses, arena and titles, the god of wealth, and what events sell and give.
namespace Halvorn {

// --- World boss ---

struct WorldBossData {
  int32_t id;
  std::array<int32_t, 5> values1;
  int32_t power;         // combat power that the lead hero needs
  int32_t vipLevel;      // required, or else the player's level
  int32_t countdown;     // of one battle, in seconds
  int32_t revivePrice;   // ingots
  int32_t inspirePrice;  // of the n-th inspiration: n times this
  int32_t inspireBonus;  // percent
  int32_t maxInspirations;
  int32_t autoVipLevel;  // from which the battle may fight itself
  int32_t level;         // of the player
};

class CWorldBossData : public Table<WorldBossData> {
 public:
  CWorldBossData();
  const WorldBossData* getWorldBossConfig() const;  // null unless the table has exactly one row
};

struct WorldBossDataInfo {
  int32_t id;
  int32_t maxLife;
  int32_t value2;
  const char* text;
  const char* name;
  int32_t level;
  int32_t value6;
};

class CWorldBossList : public Table<WorldBossDataInfo> {
 public:
  CWorldBossList();
  const WorldBossDataInfo* getWorldBossList(int32_t index) const;
};

// --- Extra battles ---

// What the n-th purchase of a day costs, in ingots; the row's position is n - 1.
struct SPurchasePrice {
  int32_t price;
};

class CBossBuyData : public Table<SPurchasePrice> {
 public:
  CBossBuyData();
  int32_t GetCostByID(uint32_t number) const;  // 0 when there is no such purchase
};

class CFastBattleBuyData : public Table<SPurchasePrice> {
 public:
  CFastBattleBuyData();
  int32_t GetCostByID(uint32_t number) const;
};

// By VIP level, which is the row's position.
struct SBossBuyVipData {
  int32_t times;
};

class CBossBuyVipData : public Table<SBossBuyVipData> {
 public:
  CBossBuyVipData();
  int32_t GetBossBuyTImesByVipLevel(int32_t vipLevel) const;  // 0 outside the table
};

struct SFastBattleBuyVipData {
  int32_t times;
  int32_t freeTimes;
};

class CFastBattleBuyVipData : public Table<SFastBattleBuyVipData> {
 public:
  CFastBattleBuyVipData();
  int32_t GetBossBuyTImesByVipLevel(int32_t vipLevel) const;
  int32_t GetBossFreeTImesByVipLevel(int32_t vipLevel) const;
};

// --- Noble houses ---

struct _SNobleBattleData {
  int32_t id;
  int16_t difficulty;  // from 1; each has 13 stages
  int32_t picture;     // of the boss
  const char* title;
  const char* house;
  const char* boss;
  const char* skill;
  const char* description;
  const char* dropTip;
  const char* dropItems;
  int32_t battle;  // sent with the battle request, in 16 bits
  int32_t value11;
};

class CNobleBattleData : public Table<_SNobleBattleData> {
 public:
  CNobleBattleData();
  const _SNobleBattleData* GetNobleBattleById(int32_t stageId) const;
  int16_t GetNobleBattleSize() const { return static_cast<int16_t>(index().size()); }
};

// --- Arena and titles ---

struct SRankAward {
  int32_t best, worst;  // rank
  int32_t silver;
  int32_t value3;
  int32_t honour, ingots;
};

class CRankAwardData : public Table<SRankAward> {
 public:
  CRankAwardData();
  const SRankAward* GetRankAwardData(uint32_t rank) const;
};

struct SAchievementData {
  struct Bonus {
    int32_t property;
    int32_t value;  // 0 for none

    static Columns<Bonus> columns() { return {&Bonus::property, &Bonus::value}; }
  };
  uint32_t id;
  const char* name;
  const char* description;
  int32_t color;  // 1 white, 2 green, 3 blue, 4 purple, 5 orange
  std::array<int32_t, 2> values4;
  std::array<Bonus, 4> bonuses;
};

class CAchievementBaseData : public Table<SAchievementData> {
 public:
  CAchievementBaseData();
  const SAchievementData* GetAchievementDataByID(int32_t titleId) const;
  int32_t GetAchievementDataSize() const { return static_cast<int32_t>(index().size()); }
};

struct SFalserankData {
  struct Hero {
    std::array<int32_t, 2> values0;
    int32_t skill;
    std::array<int32_t, 2> properties;  // battle properties 0 and 1, in hundredths

    static Columns<Hero> columns() { return {&Hero::values0, &Hero::skill, &Hero::properties}; }
  };
  int32_t id;
  std::array<int32_t, 3> values1;
  const char* name;
  std::array<int32_t, 2> values5;
  std::array<Hero, 3> heroes;
};

class CFalserankData : public Table<SFalserankData> {
 public:
  CFalserankData();
  const SFalserankData* GetFalserankDataByIndex(int32_t index) const;

 private:
  void loaded(bool whole) override;
};
extern int32_t g_mFalserankNum;

// --- Rankings of a new server ---

struct SActiveRankData {
  int32_t id;
  int32_t required;  // level, or combat power
  int32_t places;
  std::array<Goods, 4> rewards;
  int32_t value15;
};
using SActiveZhanliData = SActiveRankData;
using SActiveChongjiData = SActiveRankData;

class CActiveZhanliData : public Table<SActiveZhanliData> {
 public:
  CActiveZhanliData();
  const SActiveZhanliData* GetZhanliData(int32_t index) const;
};

class CActiveChongjiData : public Table<SActiveChongjiData> {
 public:
  CActiveChongjiData();
  const SActiveChongjiData* GetChongjiData(int32_t index) const;
};

// --- The god of wealth ---

struct _MammonsBase {
  int8_t level;
  int32_t life;
  int32_t levelUpPrice;  // silver
  int32_t levelUpItem, levelUpItemCount;
  int8_t redPack;  // type that is handed out at this level
  int16_t uses;    // a day
  std::array<int16_t, 4> properties;
};

struct _MammonsColdBase {
  int8_t stage;
  int16_t value1;
  int16_t price;  // ingots, of clearing the cool-down
};

class MammonsData : public Table<_MammonsBase> {
 public:
  MammonsData();
  const _MammonsBase* getMammonsDataByLevel(int8_t level) const;
  const _MammonsColdBase* getMammonsColdDataByGKLevel(int8_t stage) const;

  Table<_MammonsColdBase> coolDowns;
};

struct _SRedPackData {
  int8_t type;
  const char* text;  // also a format with one value
  int8_t count;
};

class RedPackData : public Table<_SRedPackData> {
 public:
  RedPackData();
  const _SRedPackData* getRedPackDataByType(int8_t type) const;
};

// --- Goods of events ---

struct _STreasureHouse {
  int32_t id;
  int32_t house;  // 1 to 3
  int32_t shop;
  int32_t item;
  int32_t price;
  int32_t quotaPrice;              // within the quota of the VIP level
  int32_t limit;                   // 3: the quota counts
  std::array<int32_t, 12> quotas;  // by VIP level
};

class CTreasureHouseData : public Table<_STreasureHouse> {
 public:
  CTreasureHouseData();
  const std::vector<const _STreasureHouse*>* GetSTreasureHouseDataByHouseType(uint8_t house) const;
  const _STreasureHouse* GetSTreasureHouseDataByItemID(int32_t itemId) const;

 private:
  void loaded(bool whole) override;
  std::array<std::vector<const _STreasureHouse*>, 3> houses_;
};

struct HeraldryExchangeData {
  int32_t id;
  const char* name;
  int32_t limit;  // above 0 a day, else one in total
  int32_t price;
  int32_t value4;
  int32_t item;
  int32_t count;
};

class CHeraldryExchangeData : public Table<HeraldryExchangeData> {
 public:
  CHeraldryExchangeData();
  const HeraldryExchangeData* getHeraldryExchangeData(int32_t id) const;
};

}  // namespace Halvorn
