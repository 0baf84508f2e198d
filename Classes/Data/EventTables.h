#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "Classes/Data/Goods.h"
#include "Classes/Data/Table.h"

// Tables of the world boss, extra battles, noble houses, the arena, titles, races, the wealth god and two shops.
//
// Fields such as `unused3` store columns that nothing uses.
namespace Halvorn {

// --- World boss ---

// The rules for the world boss, which all players of a server attack together.
struct WorldBossData {
  int32_t id;

  int32_t power;  // lead hero's required combat power

  // VIP level that opens the tab of the world boss in the adventure hub.
  int32_t vipLevel;

  // Automatic attacks. The screens offer them from the VIP level `autoVipLevel` on. To sign up, the player also needs
  // the VIP level `vipLevel` or the player level `level`.
  int32_t autoVipLevel;
  int32_t level;

  int32_t countdown;    // seconds between two attacks
  int32_t revivePrice;  // ingots for ending the countdown

  // An inspiration strengthens the player's attacks by `inspireBonus` percent. The n-th one costs n * inspirePrice
  // ingots.
  int32_t inspirePrice;
  int32_t inspireBonus;
  int32_t maxInspirations;

  std::array<int32_t, 5> unused1;
};

// The rules for the world boss, from WorldBossConfig.txt.
class CWorldBossData : public Table<WorldBossData> {
 public:
  CWorldBossData();
  // Returns the only row, or null if the table has none or more than one.
  const WorldBossData* getWorldBossConfig() const;
};

// A world boss.
struct WorldBossDataInfo {
  int32_t id;
  const char* name;
  int32_t level;
  int32_t maxLife;
  const char* description;  // unused
  int32_t unused2;
  int32_t unused6;
};

// The world bosses, from WorldBossList.txt. They appear one after the other, in the order of the file.
class CWorldBossList : public Table<WorldBossDataInfo> {
 public:
  CWorldBossList();
  // Returns the boss at this position, counted from 0, or null if there is none. Messages name bosses by this position,
  // not by their ids.
  const WorldBossDataInfo* getWorldBossList(int32_t index) const;
};

// --- Extra battles ---

// The price of a purchase. The n-th row is for the n-th purchase of a day.
struct SPurchasePrice {
  int32_t price;  // ingots
};

// The prices of further attempts at the boss of a chapter, from Bossbuy.txt.
class CBossBuyData : public Table<SPurchasePrice> {
 public:
  CBossBuyData();
  // Returns the price of the `number`-th purchase of a day, or 0 if the table lacks it.
  int32_t GetCostByID(uint32_t number) const;
};

// The prices of quick battles, from Fastbattlebuy.txt.
class CFastBattleBuyData : public Table<SPurchasePrice> {
 public:
  CFastBattleBuyData();
  // Returns the price of the `number`-th purchase of a day, or 0 if the table lacks it. Free quick battles don't count
  // as purchases.
  int32_t GetCostByID(uint32_t number) const;
};

// The purchases of boss attempts that a VIP level allows. The position of the row is the VIP level.
struct SBossBuyVipData {
  int32_t attempts;  // purchases per day
};

// The purchases of boss attempts by VIP level, from Bossbuyvip.txt.
class CBossBuyVipData : public Table<SBossBuyVipData> {
 public:
  CBossBuyVipData();
  // Returns the number of purchases per day, or 0 if the table lacks the VIP level.
  int32_t GetBossBuyTImesByVipLevel(int32_t vipLevel) const;
};

// The quick battles that a VIP level allows. The position of the row is the VIP level.
struct SFastBattleBuyVipData {
  int32_t battles;      // free and paid battles per day
  int32_t freeBattles;  // free battles per day
};

// The quick battles by VIP level, from Fastbattlebuyvip.txt.
class CFastBattleBuyVipData : public Table<SFastBattleBuyVipData> {
 public:
  CFastBattleBuyVipData();
  // Returns the number of quick battles per day, free and paid, or 0 if the table lacks the VIP level.
  int32_t GetBossBuyTImesByVipLevel(int32_t vipLevel) const;
  // Returns the number of free quick battles per day, or 0 if the table lacks the VIP level.
  int32_t GetBossFreeTImesByVipLevel(int32_t vipLevel) const;
};

// --- Noble houses ---

// A stage of the noble houses. Noble houses are famous families, whose masters the player fights one after the other.
struct _SNobleBattleData {
  int32_t id;

  // Number of the difficulty, from 1. The first 13 stages have difficulty 1, the next 13 have difficulty 2, and so on.
  int16_t difficulty;

  // Contents of the screen.
  const char* title;
  const char* house;
  int32_t picture;    // number of the master's portrait
  const char* boss;   // name of the master
  const char* skill;  // name of the master's skill
  const char* description;
  const char* dropTip;    // caption of `dropItems`
  const char* dropItems;  // names of possible rewards

  int32_t missionId;  // mission id, up to 65535
  int32_t unused11;
};

// The stages of the noble houses, from MingmenTask.txt.
class CNobleBattleData : public Table<_SNobleBattleData> {
 public:
  CNobleBattleData();
  const _SNobleBattleData* GetNobleBattleById(int32_t stageId) const;
  int16_t GetNobleBattleSize() const { return static_cast<int16_t>(keyCount()); }
};

// --- Arena and titles ---

// The arena's rewards for the ranks from `best` to `worst`. Rank 1 is the best of all.
struct SRankAward {
  int32_t best;
  int32_t worst;

  int32_t silver;
  int32_t honour;
  int32_t ingots;
  int32_t unused3;
};

// The arena's rewards, from RankAward.txt.
class CRankAwardData : public Table<SRankAward> {
 public:
  CRankAwardData();
  // Returns the rewards for a rank, or null if it has none.
  const SRankAward* GetRankAwardData(uint32_t rank) const;
};

// A title that a player can bear. The game shows it with his name.
struct SAchievementData {
  // An increase of a hero's property. Entries with the value 0 are empty.
  struct Bonus {
    int32_t property;  // a Data::EHeroProperty
    int32_t value;

    static Columns<Bonus> columns() { return {&Bonus::property, &Bonus::value}; }
  };

  uint32_t id;
  const char* name;
  const char* description;

  int32_t color;  // 1 white, 2 green, 3 blue, 4 purple, 5 orange
  std::array<Bonus, 4> bonuses;
  std::array<int32_t, 2> unused4;
};

// The titles, from Title.txt.
class CAchievementBaseData : public Table<SAchievementData> {
 public:
  CAchievementBaseData();
  // Returns null if the table lacks the title. This is an error, except for the id 0, which stands for no title.
  const SAchievementData* GetAchievementDataByID(int32_t titleId) const;
  int32_t GetAchievementDataSize() const { return keyCount(); }
};

// An invented opponent for the guided duel. The guided duel is the player's first arena battle. The client decides it
// without the server.
struct SFalserankData {
  // A hero of the opponent.
  struct Hero {
    int32_t heroId;
    int32_t unused1;
    int32_t skill;  // skill id
    int32_t life;   // life in hundredths
    int32_t unused4;

    static Columns<Hero> columns() {
      return {&Hero::heroId, &Hero::unused1, &Hero::skill, &Hero::life, &Hero::unused4};
    }
  };

  int32_t id;
  const char* name;
  std::array<Hero, 3> heroes;
  std::array<int32_t, 3> unused1;
  std::array<int32_t, 2> unused5;
};

// The invented opponents, from falserank.dat.
class CFalserankData : public Table<SFalserankData> {
 public:
  CFalserankData();
  const SFalserankData* GetFalserankDataByIndex(int32_t index) const;

 private:
  void onLoaded(bool isComplete) override;
};

extern int32_t g_mFalserankNum;  // number of CFalserankData's rows

// --- Races ---

// A goal of a race. A race is a contest of a new server: the first players who reach the goal get the rewards.
struct SRaceGoal {
  int32_t id;
  int32_t required;  // level or combat power
  int32_t places;    // number of winners, -1 for no limit
  std::array<Goods, 4> rewards;
  int32_t unused15;
};
using SActiveZhanliData = SRaceGoal;
using SActiveChongjiData = SRaceGoal;

// The goals of the race for combat power, from RankZhanli.dat.
class CActiveZhanliData : public Table<SActiveZhanliData> {
 public:
  CActiveZhanliData();
  const SActiveZhanliData* GetZhanliData(int32_t index) const;
};

// The goals of the race for levels, from RankLevel.dat.
class CActiveChongjiData : public Table<SActiveChongjiData> {
 public:
  CActiveChongjiData();
  const SActiveChongjiData* GetChongjiData(int32_t index) const;
};

// --- Wealth god ---
//
// The player taps the wealth god for silver, in *runs* of a few seconds each. After several runs, he can challenge the
// god. A victory releases a red packet, and lets the player raise the god's level.

// A level of the wealth god.
struct _MammonsBase {
  int8_t level;
  int32_t life;  // the wealth god's life in challenges

  // Cost of the next level.
  int32_t levelUpPrice;  // silver
  int32_t levelUpItem;   // item id, or 0
  int32_t levelUpItemCount;

  int8_t redPack;            // type of the released red packet
  int16_t redPacketsPerDay;  // red packets that the player can open

  // Increase of the lead hero's strength, agility, intelligence and stamina.
  std::array<int16_t, 4> properties;
};

// A cool-down of the wealth god: the time that the player must wait after a run of taps. The n-th run of a day is
// followed by the n-th cool-down.
struct _MammonsColdBase {
  int8_t number;  // number of the cool-down, from 1
  int16_t seconds;

  // The player can pay ingots to end a cool-down early. On each day, the n-th payment is n * price.
  int16_t price;
};

// The levels of the wealth god, from Goldgod.txt. A second table contains his cool-downs.
class MammonsData : public Table<_MammonsBase> {
 public:
  MammonsData();
  const _MammonsBase* getMammonsDataByLevel(int8_t level) const;
  const _MammonsColdBase* getMammonsColdDataByGKLevel(int8_t number) const;

  Table<_MammonsColdBase> coolDowns;  // from GoldgodCD.txt
};

// A type of red packet. A red packet is a gift for several players, each of whom takes a share.
struct _SRedPackData {
  int8_t type;
  const char* text;  // name of the type
  int8_t count;      // number of shares
};

// The types of red packets, from GoldgodAward.txt.
class RedPackData : public Table<_SRedPackData> {
 public:
  RedPackData();
  const _SRedPackData* getRedPackDataByType(int8_t type) const;
};

// --- Shops ---

// An item that the treasure house sells. The treasure house is a shop with three lists of goods. Some of them have a
// daily *quota*, within which they can be cheaper.
struct _STreasureHouse {
  int32_t id;
  int32_t item;   // item id
  int32_t house;  // number of the goods list, 1 to 3
  int32_t shop;   // unused

  int32_t price;                   // ingots for one item
  int32_t quotaPrice;              // reduced price within the quota
  int32_t limitKind;               // 0 no quota, 3 cheaper within the quota
  std::array<int32_t, 12> quotas;  // items per day, indexed by VIP level
};

// The goods of the treasure house, from Treasurehouse.dat.
class CTreasureHouseData : public Table<_STreasureHouse> {
 public:
  CTreasureHouseData();
  // Returns a list of goods, or null if its number `house` isn't 1 to 3.
  const std::vector<const _STreasureHouse*>* GetSTreasureHouseDataByHouseType(uint8_t house) const;
  const _STreasureHouse* GetSTreasureHouseDataByItemID(int32_t itemId) const;

 private:
  void onLoaded(bool isComplete) override;

  std::array<std::vector<const _STreasureHouse*>, 3> goodsLists_;  // lists 1 to 3
};

// An exchange of heraldry for items. Heraldry is the currency that the player gets for attacks on world bosses.
struct HeraldryExchangeData {
  int32_t id;
  const char* name;

  // Number of exchanges per day. If it is 0 or less, the player can make this exchange only once, not once per day.
  int32_t limit;

  int32_t price;  // heraldry
  int32_t item;   // item id
  int32_t count;
  int32_t unused4;
};

// The heraldry exchanges, from HeraldryExchange.dat.
class CHeraldryExchangeData : public Table<HeraldryExchangeData> {
 public:
  CHeraldryExchangeData();
  const HeraldryExchangeData* getHeraldryExchangeData(int32_t id) const;
};

}  // namespace Halvorn
