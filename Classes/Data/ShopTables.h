#pragma once

#include <array>
#include <cstdint>

#include "Classes/Data/Goods.h"
#include "Classes/Data/Table.h"

// Tables of the VIP levels, of purchases that the VIP level limits, and of recharges and recruiting. A recharge is a
// purchase of ingots for real money. The more a player recharges in total, the higher is his VIP level.
//
// Nothing uses the fields named `unused`. Their numbers are those of their first columns.
namespace Halvorn {

extern int32_t MAX_VIP_CLASS;  // highest VIP level

// --- VIP levels ---

// A VIP level.
struct VipInfoData {
  // A line of the text that lists the advantages of the level.
  struct Privilege {
    const char* text;  // "0" for an empty line
    int32_t kind;      // 2 for a highlighted line

    static Columns<Privilege> columns() { return {&Privilege::text, &Privilege::kind}; }
  };

  int32_t level;
  int32_t recharge;  // yuan in total
  std::array<Privilege, 20> privileges;
};

// The VIP levels, from VipInfo.txt.
class CVipInfoData : public Table<VipInfoData> {
 public:
  CVipInfoData();
  // Returns null for a level that the table lacks.
  const VipInfoData* getVipDetailInfo(uint32_t vipLevel) const;
};

// A package that players can buy once from a certain VIP level.
struct _SVipGiftBasedata {
  int32_t vipLevel;
  int32_t oldPrice;  // ingots, shown for comparison
  int32_t price;     // ingots
  std::array<Goods, 5> goods;
};

// The packages for VIP players, from VipGift.txt.
class CVipGiftBasedata : public Table<_SVipGiftBasedata> {
 public:
  CVipGiftBasedata();
  const _SVipGiftBasedata* GetSVipGiftBasedataByID(int32_t vipLevel) const;
};

// A price for a VIP level. Nothing uses it.
struct SVipBeforePrice {
  int32_t vipLevel;
  int32_t price;
};

// The unused prices by VIP level, from VipBeforePrice.dat.
class CVipBeforePrice : public Table<SVipBeforePrice> {
 public:
  CVipBeforePrice();
  const SVipBeforePrice* GetVipBeforePriceByIndex(int32_t index) const;
};

// --- Purchases that the VIP level limits ---

// How often a player of a VIP level can buy stamina per day. He can buy arena battles just as often.
struct SZhanliTiliPurchase {
  int32_t vipLevel;
  int32_t energyTimes;  // not used
  int32_t staminaTimes;
};

// The purchases of stamina and arena battles by VIP level, from PlayerPowerVIPPurchaseTimes.txt.
class CZhanliTiliPurchase : public Table<SZhanliTiliPurchase> {
 public:
  CZhanliTiliPurchase();
  const SZhanliTiliPurchase* GetZhanliTiliPurchaseByIndex(int8_t vipLevel) const;
};

// The price of a purchase of stamina. The price of arena battles is the same.
struct SPlayerPowerVIPPurchasePrice {
  int32_t number;        // number of the day's purchase
  int32_t energyPrice;   // not used
  int32_t staminaPrice;  // ingots
};

// The prices of stamina and arena battles, from PlayerPowerVIPPurchasePrice.txt.
class CPlayerPowerVIPPurchasePrice : public Table<SPlayerPowerVIPPurchasePrice> {
 public:
  CPlayerPowerVIPPurchasePrice();
  // Returns the prices of the day's purchase with this number, counted from 1, or null if there is no such purchase.
  const SPlayerPowerVIPPurchasePrice* GetVipPurchaseYuanbaoByIndex(int32_t number) const;
};

// How often a player of a VIP level can start the dungeons of the adventure hub again.
struct SResetTimes {
  int32_t vipLevel;
  int32_t rushRiver;  // restarts per day
  int32_t valley;     // restarts per day
};

// The restarts of dungeons by VIP level, from ResetTimes.dat.
class CResetTimes : public Table<SResetTimes> {
 public:
  CResetTimes();
  const SResetTimes* GetSResetTimesByVIPLevel(int32_t vipLevel) const;
};

// How often a player of a VIP level can replace the treasures: the goods that the mall sells only to VIP players.
struct _SVipShopTimesData {
  int32_t vipLevel;
  int32_t times;  // replacements per day

  // The n-th replacement of a day costs n * priceStep ingots.
  int32_t priceStep;
};

// The replacements of treasures by VIP level, from VipShopTimes.txt.
class CVipShopTimesData : public Table<_SVipShopTimesData> {
 public:
  CVipShopTimesData();
  const _SVipShopTimesData* GetVipShopTimesData(int32_t vipLevel) const;
};

// The price for replacing the goods of a shop. It depends on the number of earlier replacements on that day.
struct _SRefreshCostByCount {
  uint8_t shop;  // 1 mall, 2 arena shop

  // The day's first and last replacement with this price, counted from 1.
  int32_t from;
  int32_t to;

  uint8_t unused4;
  int32_t price;  // ingots
};

// The prices for replacing goods, from UpdateCost.txt.
class CRefreshCostByCount : public Table<_SRefreshCostByCount> {
 public:
  CRefreshCostByCount();
  // Returns the price of the day's replacement with this number, counted from 1, or 0 if the table lacks it.
  int32_t GetRefreshCostByCount(int32_t shop, int32_t number) const;
};

// --- Money tree: the player pays ingots to shake silver from it ---

// A shake of the money tree.
struct _SMoneyTreeBaseData {
  uint32_t number;  // number of the day's shake
  int32_t cost;     // ingots
  int32_t tier;     // higher ones yield more
};

// The shakes of a day, from Moneytree.txt.
class CMoneyTreeData : public Table<_SMoneyTreeBaseData> {
 public:
  CMoneyTreeData();
  // Returns the day's shake with this number, counted from 1, or null if there is no such shake.
  const _SMoneyTreeBaseData* GetShakeCostByCount(uint32_t number) const;
};

// What a player of a VIP level can do or receive per day, at the money tree and elsewhere.
struct _SMoneyTreeVipData {
  int16_t vipLevel;
  int32_t shakes;        // shakes of the money tree
  int32_t welfare;       // silver as a gift
  int32_t lotteryDraws;  // draws at the turntable

  // The god of wealth: his last cool-down step that the player can end for free, and red packets beyond the usual
  // number.
  int16_t freeMammonStages;
  int16_t extraMammonUses;
};

// The daily limits and gifts by VIP level, from Moneytreevip.txt.
class CMoneyTreeVipData : public Table<_SMoneyTreeVipData> {
 public:
  CMoneyTreeVipData();
  // Returns the last row for a VIP level above the table.
  const _SMoneyTreeVipData* GetMoneyTreeVipData(int32_t vipLevel) const;

 private:
  void loaded(bool whole) override;
};

// --- Recharges ---

// An offer of ingots for real money.
struct SShopRechargeBaseData {
  int32_t id;
  int32_t ingots;

  int32_t price;        // yuan
  float exactPrice;     // dollars
  const char* product;  // id at the seller

  // What the screen shows.
  int32_t picture;
  const char* name;
  const char* description;
  int32_t displayOrder;  // from 1
  int32_t shown;         // 0 and 1, others are dropped

  int32_t tag;  // from 2: bonus for first purchase
};

// The offers of ingots, from ShopRecharge.txt.
class CShopRechargeData : public Table<SShopRechargeBaseData> {
 public:
  CShopRechargeData();
  const SShopRechargeBaseData* GetShopRechargeDataByIndex(int32_t index) const;
  const SShopRechargeBaseData* GetShopRechargeDataByDisplayOrder(int32_t order) const;

 private:
  void loaded(bool whole) override;
};

extern int32_t g_mShopRechargeNum;  // rows of CShopRechargeData

// A gift that the player can claim once for each of his recharges.
struct _SChonzhiGift {
  int32_t id;
  int32_t ingots;  // size of the recharge, not checked
  std::array<Goods, 6> rewards;
  int32_t times;  // highest number per player
  char description[128];
};

// The gifts for recharges, from Chargegift.txt.
class CChonzhiGiftData : public Table<_SChonzhiGift> {
 public:
  CChonzhiGiftData();
  const _SChonzhiGift* GetChongzhiGiftDataByYuanBaoCount(int32_t ingots) const;
  const _SChonzhiGift* GetChongzhiGiftDataByIndex(int32_t index) const;
  int32_t GetChongzhiGiftNum() const { return size(); }
};

// The gift for a player's first recharge.
struct SFirstChargeGift {
  std::array<Goods, 10> goods;
};

// The gift for the first recharge, from firstchargegift.txt. If the file has several rows, the last one counts.
class CFirstChargeBaseData : public Table<SFirstChargeGift> {
 public:
  CFirstChargeBaseData();

 private:
  void loaded(bool whole) override;
};

extern std::array<Goods, 10> g_sFirstChargeGift;  // from CFirstChargeBaseData

// --- Heroes ---

// A hero that players can get for exchange points.
struct ShopDuiHuanBaseData {
  uint32_t hero;  // hero id
  int32_t price;
};

// The heroes for exchange points, from ShopDuiHuan.dat.
class CShopDuiHuanData : public Table<ShopDuiHuanBaseData> {
 public:
  CShopDuiHuanData();
  const ShopDuiHuanBaseData* GetShopDuiHuanDataByID(int32_t heroId) const;
  const ShopDuiHuanBaseData* GetShopDuiHuanDataByIndex(int32_t index) const;

 private:
  void loaded(bool whole) override;
};

extern int32_t g_mShopDuiHuanNum;  // rows of CShopDuiHuanData

// The prices for recruiting heroes by draws.
struct SPointMoneyInfo {
  int32_t id;
  int32_t price;     // price of one draw
  int32_t tenPrice;  // price of ten draws
  int32_t draws;     // per day, 0 for any number

  // Seconds from a draw for silver to the next one, or from a free draw for ingots to the next free one.
  int32_t freeAfter;
};

// The prices for recruiting, from PointMoney.txt.
class CPointMoneyData : public Table<SPointMoneyInfo> {
 public:
  CPointMoneyData();
  // Returns the prices in silver for index 0, and in ingots for index 1.
  const SPointMoneyInfo* GetPointMoneyDataByIndex(int32_t index) const;
};

}  // namespace Halvorn
