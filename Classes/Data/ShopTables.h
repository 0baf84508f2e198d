#pragma once

#include <array>
#include <cstdint>

#include "Classes/Data/Goods.h"
#include "Classes/Data/Table.h"

// Tables of the VIP levels, of purchases that the VIP level limits, and of recharges and recruiting. A recharge is a
// purchase of ingots for real money. The more a player recharges in total, the higher is his VIP level.
//
// Fields such as `unused3` store columns that nothing uses.
namespace Halvorn {

// The highest VIP level. CMoneyTreeVipData sets it, because its last row is for this level.
extern int32_t MAX_VIP_CLASS;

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
  int32_t recharge;  // yuan that the player must have recharged
  std::array<Privilege, 20> privileges;
};

// The VIP levels, from VipInfo.txt.
class CVipInfoData : public Table<VipInfoData> {
 public:
  CVipInfoData();
  // Returns null if the table lacks the level.
  const VipInfoData* getVipDetailInfo(uint32_t vipLevel) const;
};

// A package of goods that a player can buy once, as soon as he has the VIP level.
struct _SVipGiftBasedata {
  int32_t vipLevel;
  int32_t price;     // ingots
  int32_t oldPrice;  // ingots, shown for comparison
  std::array<Goods, 5> goods;
};

// The packages for VIP players, from VipGift.txt.
class CVipGiftBasedata : public Table<_SVipGiftBasedata> {
 public:
  CVipGiftBasedata();
  const _SVipGiftBasedata* GetSVipGiftBasedataByID(int32_t vipLevel) const;
};

// A price for a VIP level. Nothing uses it, and its purpose is unknown.
struct SVipBeforePrice {
  int32_t vipLevel;
  int32_t price;
};

// The prices by VIP level, from VipBeforePrice.dat.
class CVipBeforePrice : public Table<SVipBeforePrice> {
 public:
  CVipBeforePrice();
  // Returns the row at a position from 0 to 10. Reports an error and returns null for other positions.
  const SVipBeforePrice* GetVipBeforePriceByIndex(int32_t index) const;
};

// --- Purchases that the VIP level limits ---

// The purchases of stamina that a VIP level allows. It allows the same number of purchases of arena battles.
struct SZhanliTiliPurchase {
  int32_t vipLevel;
  int32_t energyTimes;  // unused
  int32_t purchasesPerDay;
};

// The purchases of stamina and arena battles by VIP level, from PlayerPowerVIPPurchaseTimes.txt.
class CZhanliTiliPurchase : public Table<SZhanliTiliPurchase> {
 public:
  CZhanliTiliPurchase();
  const SZhanliTiliPurchase* GetZhanliTiliPurchaseByIndex(int8_t vipLevel) const;
};

// The price of one purchase of stamina. Arena battles have the same prices.
struct SPlayerPowerVIPPurchasePrice {
  int32_t number;        // number of the purchase on its day
  int32_t energyPrice;   // unused
  int32_t staminaPrice;  // ingots
};

// The prices of stamina and arena battles, from PlayerPowerVIPPurchasePrice.txt.
class CPlayerPowerVIPPurchasePrice : public Table<SPlayerPowerVIPPurchasePrice> {
 public:
  CPlayerPowerVIPPurchasePrice();
  // Returns the prices of the `number`-th purchase of a day, or null if the table lacks them.
  const SPlayerPowerVIPPurchasePrice* GetVipPurchaseYuanbaoByIndex(int32_t number) const;
};

// The resets of dungeons in the adventure hub that a VIP level allows. After a reset, the player begins the dungeon
// again.
struct SResetTimes {
  int32_t vipLevel;
  int32_t rushRiver;  // resets per day
  int32_t valley;     // resets per day
};

// The resets of dungeons by VIP level, from ResetTimes.dat.
class CResetTimes : public Table<SResetTimes> {
 public:
  CResetTimes();
  const SResetTimes* GetSResetTimesByVIPLevel(int32_t vipLevel) const;
};

// The replacements of treasures that a VIP level allows. Treasures are goods that the mall sells only to VIP players.
// The player can pay to have them replaced by others.
struct _SVipShopTimesData {
  int32_t vipLevel;
  int32_t times;  // replacements per day

  // On each day, the n-th replacement costs n * priceStep ingots.
  int32_t priceStep;
};

// The replacements of treasures by VIP level, from VipShopTimes.txt.
class CVipShopTimesData : public Table<_SVipShopTimesData> {
 public:
  CVipShopTimesData();
  const _SVipShopTimesData* GetVipShopTimesData(int32_t vipLevel) const;
};

// The price for replacing all goods of a shop by others.
struct _SRefreshCostByCount {
  uint8_t shop;  // 1 mall, 2 arena shop

  // The price applies to the replacements `from` to `to` of a day, counted from 1.
  int32_t from;
  int32_t to;

  int32_t price;  // ingots
  uint8_t unused4;
};

// The prices for replacing goods, from UpdateCost.txt.
class CRefreshCostByCount : public Table<_SRefreshCostByCount> {
 public:
  CRefreshCostByCount();
  // Returns the price of the `number`-th replacement of a day, or 0 if the table lacks it.
  int32_t GetRefreshCostByCount(int32_t shop, int32_t number) const;
};

// --- Money tree ---

// A shake of the money tree. The player pays ingots for it and gets silver.
struct _SMoneyTreeBaseData {
  uint32_t number;  // number of the shake on its day
  int32_t cost;     // ingots
  int32_t tier;     // higher tiers yield more silver
};

// The shakes of a day, from Moneytree.txt.
class CMoneyTreeData : public Table<_SMoneyTreeBaseData> {
 public:
  CMoneyTreeData();
  // Returns the `number`-th shake of a day, or null if the table lacks it.
  const _SMoneyTreeBaseData* GetShakeCostByCount(uint32_t number) const;
};

// Daily benefits of a VIP level, at the money tree and elsewhere.
struct _SMoneyTreeVipData {
  int16_t vipLevel;
  int32_t shakes;        // shakes of the money tree
  int32_t welfare;       // gift of silver
  int32_t lotteryDraws;  // draws at the turntable

  // Number of the last cool-down of the wealth god that the player can end for free, see _MammonsColdBase.
  int16_t lastFreeCoolDownStep;

  // Number of red packets that the player can open in addition to those in _MammonsBase.
  int16_t extraRedPackets;
};

// The daily limits and gifts by VIP level, from Moneytreevip.txt.
class CMoneyTreeVipData : public Table<_SMoneyTreeVipData> {
 public:
  CMoneyTreeVipData();
  // Returns the last row if the VIP level is above all levels in the table.
  const _SMoneyTreeVipData* GetMoneyTreeVipData(int32_t vipLevel) const;

 private:
  void onLoaded(bool isComplete) override;
};

// --- Recharges ---

// An offer of ingots for real money.
struct SShopRechargeBaseData {
  int32_t id;
  int32_t ingots;

  int32_t price;        // yuan
  float dollarPrice;    // dollars
  const char* product;  // id at the payment service

  // Appearance on the screen.
  int32_t picture;  // number in the file name
  const char* name;
  const char* description;
  int32_t displayOrder;  // position in the list, from 1

  // 0 or 1 if the offer is for sale. The table drops all other rows.
  int32_t saleState;

  // 2 or more if the player's first purchase of this offer brings a bonus.
  int32_t tag;
};

// The offers of ingots, from ShopRecharge.txt.
class CShopRechargeData : public Table<SShopRechargeBaseData> {
 public:
  CShopRechargeData();
  const SShopRechargeBaseData* GetShopRechargeDataByIndex(int32_t index) const;
  const SShopRechargeBaseData* GetShopRechargeDataByDisplayOrder(int32_t order) const;

 private:
  void onLoaded(bool isComplete) override;
};

extern int32_t g_mShopRechargeNum;  // number of CShopRechargeData's rows

// A gift for recharges. The player can claim it once for each recharge, but not more than `times` times in all.
struct _SChonzhiGift {
  int32_t id;
  std::array<Goods, 6> rewards;
  int32_t times;
  char description[128];
  int32_t ingots;  // size of the recharge; the client doesn't check it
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

// The gift for the first recharge, from firstchargegift.txt.
class CFirstChargeBaseData : public Table<SFirstChargeGift> {
 public:
  CFirstChargeBaseData();

 private:
  void onLoaded(bool isComplete) override;
};

extern std::array<Goods, 10> g_sFirstChargeGift;  // last row of CFirstChargeBaseData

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
  void onLoaded(bool isComplete) override;
};

extern int32_t g_mShopDuiHuanNum;  // number of CShopDuiHuanData's rows

// The prices for recruiting heroes by draws, in silver or in ingots.
struct SPointMoneyInfo {
  int32_t id;
  int32_t price;     // price of one draw
  int32_t tenPrice;  // price of ten draws
  int32_t draws;     // draws per day, 0 for no limit

  // Length of a cool-down in seconds. In the row for silver, each draw starts it, and the player can't draw again
  // before its end. In the row for ingots, a free draw and ten cheaper draws start one each. During these cool-downs,
  // the player pays the full price.
  int32_t cooldown;
};

// The prices for recruiting, from PointMoney.txt.
class CPointMoneyData : public Table<SPointMoneyInfo> {
 public:
  CPointMoneyData();
  // Returns the prices in silver if `index` is 0, or in ingots if it is 1.
  const SPointMoneyInfo* GetPointMoneyDataByIndex(int32_t index) const;
};

}  // namespace Halvorn
