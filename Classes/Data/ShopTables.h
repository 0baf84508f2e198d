#pragma once

#include <array>
#include <cstdint>

#include "Classes/Data/Goods.h"
#include "Classes/Data/Table.h"

// Prices and limits: VIP levels, purchases by VIP level, the money tree, recharge offers and gifts, recruitment.
namespace Halvorn {

extern int32_t MAX_VIP_CLASS;  // the highest VIP level

// --- VIP levels ---

struct VipInfoData {
  struct Privilege {
    const char* text;  // "0" for an empty line
    int32_t kind;      // 1 white, 2 yellow

    static Columns<Privilege> columns() { return {&Privilege::text, &Privilege::kind}; }
  };
  int32_t level;
  int32_t recharge;  // in total, for the level
  std::array<Privilege, 20> privileges;
};

class CVipInfoData : public Table<VipInfoData> {
 public:
  CVipInfoData();
  const VipInfoData* getVipDetailInfo(uint32_t vipLevel) const;
};

struct _SVipGiftBasedata {
  int32_t vipLevel;
  int32_t oldPrice;
  int32_t price;  // ingots
  std::array<Goods, 5> goods;
};

class CVipGiftBasedata : public Table<_SVipGiftBasedata> {
 public:
  CVipGiftBasedata();
  const _SVipGiftBasedata* GetSVipGiftBasedataByID(int32_t vipLevel) const;
};

struct SVipBeforePrice {
  int32_t vipLevel;
  int32_t price;
};

class CVipBeforePrice : public Table<SVipBeforePrice> {
 public:
  CVipBeforePrice();
  const SVipBeforePrice* GetVipBeforePriceByIndex(int32_t index) const;
};

// --- What may be bought how often, and for how much ---

struct SZhanliTiliPurchase {
  int32_t vipLevel;
  int32_t energyTimes;   // a day
  int32_t staminaTimes;  // a day; also the arena's extra attempts
};

class CZhanliTiliPurchase : public Table<SZhanliTiliPurchase> {
 public:
  CZhanliTiliPurchase();
  const SZhanliTiliPurchase* GetZhanliTiliPurchaseByIndex(int8_t vipLevel) const;
};

struct SPlayerPowerVIPPurchasePrice {
  int32_t number;  // of the purchase, from 1
  int32_t energyPrice;
  int32_t staminaPrice;
};

class CPlayerPowerVIPPurchasePrice : public Table<SPlayerPowerVIPPurchasePrice> {
 public:
  CPlayerPowerVIPPurchasePrice();
  const SPlayerPowerVIPPurchasePrice* GetVipPurchaseYuanbaoByIndex(int32_t number) const;
};

struct SResetTimes {
  int32_t vipLevel;
  int32_t rushRiver;  // resets a day
  int32_t valley;
};

class CResetTimes : public Table<SResetTimes> {
 public:
  CResetTimes();
  const SResetTimes* GetSResetTimesByVIPLevel(int32_t vipLevel) const;
};

struct _SVipShopTimesData {
  int32_t vipLevel;
  int32_t times;      // a day
  int32_t priceStep;  // the next refresh costs (refreshes made + 1) x this
};

class CVipShopTimesData : public Table<_SVipShopTimesData> {
 public:
  CVipShopTimesData();
  const _SVipShopTimesData* GetVipShopTimesData(int32_t vipLevel) const;
};

struct _SRefreshCostByCount {
  uint8_t shop;      // 1 the mall, 2 the arena shop
  int32_t from, to;  // number of the refresh
  uint8_t value4;
  int32_t price;
};

class CRefreshCostByCount : public Table<_SRefreshCostByCount> {
 public:
  CRefreshCostByCount();
  int32_t GetRefreshCostByCount(int32_t shop, int32_t number) const;  // 0 when there is no such refresh
};

// --- The money tree ---

struct _SMoneyTreeBaseData {
  uint32_t number;  // of the shake
  int32_t cost;     // ingots
  int32_t tier;     // of the yield
};

class CMoneyTreeData : public Table<_SMoneyTreeBaseData> {
 public:
  CMoneyTreeData();
  const _SMoneyTreeBaseData* GetShakeCostByCount(uint32_t number) const;
};

struct _SMoneyTreeVipData {
  int16_t vipLevel;
  int32_t shakes;            // a day
  int32_t welfare;           // daily amount of the VIP level
  int32_t lotteryDraws;      // a day
  int16_t freeMammonStages;  // of the god of wealth
  int16_t extraMammonUses;
};

class CMoneyTreeVipData : public Table<_SMoneyTreeVipData> {
 public:
  CMoneyTreeVipData();
  // VIP levels above the table have what the highest one has.
  const _SMoneyTreeVipData* GetMoneyTreeVipData(int32_t vipLevel) const;

 private:
  void loaded(bool whole) override;
};

// --- Recharge ---

struct SShopRechargeBaseData {
  int32_t id;
  int32_t picture;
  int32_t ingots;
  int32_t price;     // whole units of the currency
  float exactPrice;  // in dollars
  const char* name;
  const char* description;
  const char* product;
  int32_t tag;
  int32_t shown;  // rows with another value than 0 and 1 are left out
  int32_t displayOrder;
};

class CShopRechargeData : public Table<SShopRechargeBaseData> {
 public:
  CShopRechargeData();
  const SShopRechargeBaseData* GetShopRechargeDataByIndex(int32_t index) const;
  const SShopRechargeBaseData* GetShopRechargeDataByDisplayOrder(int32_t order) const;

 private:
  void loaded(bool whole) override;
};
extern int32_t g_mShopRechargeNum;

struct _SChonzhiGift {
  int32_t id;
  int32_t ingots;  // of the recharge
  std::array<Goods, 6> rewards;
  int32_t times;  // recharges needed
  char description[128];
};

class CChonzhiGiftData : public Table<_SChonzhiGift> {
 public:
  CChonzhiGiftData();
  const _SChonzhiGift* GetChongzhiGiftDataByYuanBaoCount(int32_t ingots) const;
  const _SChonzhiGift* GetChongzhiGiftDataByIndex(int32_t index) const;
  int32_t GetChongzhiGiftNum() const { return size(); }
};

struct SFirstChargeGift {
  std::array<Goods, 10> goods;
};

// The last row of the file is the gift.
class CFirstChargeBaseData : public Table<SFirstChargeGift> {
 public:
  CFirstChargeBaseData();

 private:
  void loaded(bool whole) override;
};
extern std::array<Goods, 10> g_sFirstChargeGift;

// --- Heroes ---

struct ShopDuiHuanBaseData {
  uint32_t hero;
  int32_t price;
};

class CShopDuiHuanData : public Table<ShopDuiHuanBaseData> {
 public:
  CShopDuiHuanData();
  const ShopDuiHuanBaseData* GetShopDuiHuanDataByID(int32_t heroId) const;
  const ShopDuiHuanBaseData* GetShopDuiHuanDataByIndex(int32_t index) const;

 private:
  void loaded(bool whole) override;
};
extern int32_t g_mShopDuiHuanNum;

struct SPointMoneyInfo {
  int32_t id;
  int32_t price;      // of one draw
  int32_t tenPrice;   // of ten
  int32_t freeAfter;  // seconds from one free draw to the next
  int32_t draws;      // a day; 0 for no limit
};

class CPointMoneyData : public Table<SPointMoneyInfo> {
 public:
  CPointMoneyData();
  const SPointMoneyInfo* GetPointMoneyDataByIndex(int32_t index) const;  // 0 for silver, 1 for gold
};

}  // namespace Halvorn
