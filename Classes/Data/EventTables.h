#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "Classes/Data/Goods.h"
#include "Classes/Data/Table.h"

// Tables of the world boss, extra battles, noble houses, the arena, titles, races, the god of wealth and two shops.
//
// Nothing uses the fields named `unused`. Their numbers are those of their first columns.
namespace Halvorn {

// --- World boss: a boss that all players of a server attack together ---

// The rules for attacks on the world boss.
struct WorldBossData {
  int32_t id;
  std::array<int32_t, 5> unused1;

  int32_t power;     // combat power for an attack
  int32_t vipLevel;  // opens the adventure hub's tab

  // To sign up for automatic attacks, the player needs `vipLevel` or this player level. The screens offer to sign up
  // from the VIP level `autoVipLevel`.
  int32_t level;
  int32_t autoVipLevel;

  int32_t countdown;    // seconds between two attacks
  int32_t revivePrice;  // ingots, for attacking at once

  // An inspiration strengthens the player's attacks. The n-th one costs n * inspirePrice.
  int32_t inspirePrice;  // ingots
  int32_t inspireBonus;  // percent
  int32_t maxInspirations;
};

// The rules for the world boss, from WorldBossConfig.txt.
class CWorldBossData : public Table<WorldBossData> {
 public:
  CWorldBossData();
  // Returns the table's only row, or null if it has none or several.
  const WorldBossData* getWorldBossConfig() const;
};

// A world boss.
struct WorldBossDataInfo {
  int32_t id;
  int32_t maxLife;
  int32_t unused2;
  const char* text;  // description, not shown
  const char* name;
  int32_t level;
  int32_t unused6;
};

// The world bosses, from WorldBossList.txt. They appear in the order of the file.
class CWorldBossList : public Table<WorldBossDataInfo> {
 public:
  CWorldBossList();
  // Returns the boss at this position, counted from 0, or null. The servers identify a boss by its position.
  const WorldBossDataInfo* getWorldBossList(int32_t index) const;
};

// --- Extra battles that the player can buy ---

// The price of a purchase. The n-th row is for the n-th purchase of a day.
struct SPurchasePrice {
  int32_t price;  // ingots
};

// The prices of further attempts at the boss of a chapter, from Bossbuy.txt.
class CBossBuyData : public Table<SPurchasePrice> {
 public:
  CBossBuyData();
  // Returns the price of the day's purchase with this number, counted from 1, or 0 if there is no such purchase.
  int32_t GetCostByID(uint32_t number) const;
};

// The prices of quick battles, from Fastbattlebuy.txt.
class CFastBattleBuyData : public Table<SPurchasePrice> {
 public:
  CFastBattleBuyData();
  // Returns the price of the day's purchase with this number, counted from 1, or 0 if there is no such purchase. Free
  // quick battles don't count.
  int32_t GetCostByID(uint32_t number) const;
};

// How many attempts at bosses of chapters a player can buy per day. The row's position is the VIP level.
struct SBossBuyVipData {
  int32_t attempts;
};

// The purchases of boss attempts by VIP level, from Bossbuyvip.txt.
class CBossBuyVipData : public Table<SBossBuyVipData> {
 public:
  CBossBuyVipData();
  // Returns 0 for a VIP level that the table lacks.
  int32_t GetBossBuyTImesByVipLevel(int32_t vipLevel) const;
};

// How many quick battles a player has per day. The row's position is the VIP level.
struct SFastBattleBuyVipData {
  int32_t battles;      // including the free ones
  int32_t freeBattles;  // the first ones of a day
};

// The quick battles by VIP level, from Fastbattlebuyvip.txt.
class CFastBattleBuyVipData : public Table<SFastBattleBuyVipData> {
 public:
  CFastBattleBuyVipData();
  // Both return numbers of quick battles, in spite of their names, and 0 for a VIP level that the table lacks.
  int32_t GetBossBuyTImesByVipLevel(int32_t vipLevel) const;   // including the free ones
  int32_t GetBossFreeTImesByVipLevel(int32_t vipLevel) const;  // only the free ones
};

// --- Noble houses: famous families whose masters the player fights stage by stage ---

// A stage of the noble houses.
struct _SNobleBattleData {
  int32_t id;
  int16_t difficulty;  // from 1, with up to 13 stages

  // What the screen shows.
  int32_t picture;  // number of the portrait
  const char* title;
  const char* house;
  const char* boss;  // name of the house's master
  const char* skill;
  const char* description;
  const char* dropTip;    // caption of `dropItems`
  const char* dropItems;  // names of possible rewards

  int32_t battle;  // mission id
  int32_t unused11;
};

// The stages of the noble houses, from MingmenTask.txt.
class CNobleBattleData : public Table<_SNobleBattleData> {
 public:
  CNobleBattleData();
  const _SNobleBattleData* GetNobleBattleById(int32_t stageId) const;
  int16_t GetNobleBattleSize() const { return static_cast<int16_t>(index().size()); }
};

// --- Arena and titles ---

// The arena's rewards for a range of ranks.
struct SRankAward {
  int32_t best;
  int32_t worst;

  int32_t silver;
  int32_t unused3;
  int32_t honour;
  int32_t ingots;
};

// The arena's rewards, from RankAward.txt.
class CRankAwardData : public Table<SRankAward> {
 public:
  CRankAwardData();
  // Returns the rewards for a rank, or null if it has none.
  const SRankAward* GetRankAwardData(uint32_t rank) const;
};

// A title, which the game shows with the name of a player.
struct SAchievementData {
  // An increase of a hero's property. There is none if the value is 0.
  struct Bonus {
    int32_t property;  // as in Data::EHeroProperty
    int32_t value;

    static Columns<Bonus> columns() { return {&Bonus::property, &Bonus::value}; }
  };

  uint32_t id;
  const char* name;
  const char* description;

  // 1 white, 2 green, 3 blue, 4 purple, 5 orange.
  int32_t color;

  std::array<int32_t, 2> unused4;
  std::array<Bonus, 4> bonuses;
};

// The titles, from Title.txt.
class CAchievementBaseData : public Table<SAchievementData> {
 public:
  CAchievementBaseData();
  // Returns null for a missing title. Logs that as an error unless the id is 0 or less, which stands for no title.
  const SAchievementData* GetAchievementDataByID(int32_t titleId) const;

  int32_t GetAchievementDataSize() const { return static_cast<int32_t>(index().size()); }
};

// An invented opponent for the guided duel: the player's first arena battle, which the client decides itself.
struct SFalserankData {
  // A hero of the opponent.
  struct Hero {
    std::array<int32_t, 2> values0;     // hero id, and a number without known meaning
    int32_t skill;                      // skill id
    std::array<int32_t, 2> properties;  // life in hundredths, and a number without known meaning

    static Columns<Hero> columns() { return {&Hero::values0, &Hero::skill, &Hero::properties}; }
  };

  int32_t id;
  std::array<int32_t, 3> unused1;
  const char* name;
  std::array<int32_t, 2> unused5;
  std::array<Hero, 3> heroes;
};

// The invented opponents, from falserank.dat.
class CFalserankData : public Table<SFalserankData> {
 public:
  CFalserankData();
  const SFalserankData* GetFalserankDataByIndex(int32_t index) const;

 private:
  void loaded(bool whole) override;
};

extern int32_t g_mFalserankNum;  // rows of CFalserankData

// --- Races: contests of a new server, which the first players to reach a goal win ---

// A goal of a race, with the rewards for reaching it.
struct SActiveRankData {
  int32_t id;
  int32_t required;  // player's level or combat power
  int32_t places;    // number of winners, or -1
  std::array<Goods, 4> rewards;
  int32_t unused15;
};
using SActiveZhanliData = SActiveRankData;
using SActiveChongjiData = SActiveRankData;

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

// --- God of wealth: the player taps him for silver, challenges him and raises his level ---

// A level of the god of wealth.
struct _MammonsBase {
  int8_t level;
  int32_t life;

  // What the next level costs.
  int32_t levelUpPrice;  // silver
  int32_t levelUpItem;   // item id, or 0
  int32_t levelUpItemCount;

  int8_t redPack;  // type of the red packet that a victory over the god releases
  int16_t uses;    // red packets that the player can open per day

  // Increase of the lead hero's first four properties in Data::EHeroProperty.
  std::array<int16_t, 4> properties;
};

// A cool-down of the god of wealth. Each use of the god starts the next step.
struct _MammonsColdBase {
  int8_t step;  // from 1
  int16_t seconds;

  // Ingots for ending a cool-down early. The n-th time costs n * price.
  int16_t price;
};

// The levels of the god of wealth, from Goldgod.txt, and his cool-downs.
class MammonsData : public Table<_MammonsBase> {
 public:
  MammonsData();
  const _MammonsBase* getMammonsDataByLevel(int8_t level) const;
  const _MammonsColdBase* getMammonsColdDataByGKLevel(int8_t step) const;

  Table<_MammonsColdBase> coolDowns;  // from GoldgodCD.txt
};

// A type of red packet. A red packet is a gift for several players, each of whom takes a share.
struct _SRedPackData {
  int8_t type;
  const char* text;  // name of the type
  int8_t count;      // shares
};

// The types of red packets, from GoldgodAward.txt.
class RedPackData : public Table<_SRedPackData> {
 public:
  RedPackData();
  const _SRedPackData* getRedPackDataByType(int8_t type) const;
};

// --- Shops ---

// Goods that are cheaper up to a daily quota, which depends on the VIP level.
struct _STreasureHouse {
  int32_t id;
  int32_t house;  // list of goods, 1 to 3
  int32_t shop;   // number in the player's purchase limits
  int32_t item;   // item id

  int32_t price;                   // price of one unit
  int32_t quotaPrice;              // price within the quota
  int32_t limit;                   // 3 if the quota counts
  std::array<int32_t, 12> quotas;  // units per day, by VIP level
};

// The goods with a daily quota, from Treasurehouse.dat.
class CTreasureHouseData : public Table<_STreasureHouse> {
 public:
  CTreasureHouseData();
  // Returns null for a list other than 1 to 3.
  const std::vector<const _STreasureHouse*>* GetSTreasureHouseDataByHouseType(uint8_t house) const;

  const _STreasureHouse* GetSTreasureHouseDataByItemID(int32_t itemId) const;

 private:
  void loaded(bool whole) override;

  std::array<std::vector<const _STreasureHouse*>, 3> houses_;
};

// An exchange of heraldry for items. World bosses pay heraldry.
struct HeraldryExchangeData {
  int32_t id;
  const char* name;

  // Exchanges per day. With 0 or less, the player can make the exchange only once.
  int32_t limit;

  int32_t price;  // heraldry
  int32_t unused4;
  int32_t item;  // item id
  int32_t count;
};

// The heraldry exchanges, from HeraldryExchange.dat.
class CHeraldryExchangeData : public Table<HeraldryExchangeData> {
 public:
  CHeraldryExchangeData();
  const HeraldryExchangeData* getHeraldryExchangeData(int32_t id) const;
};

}  // namespace Halvorn
