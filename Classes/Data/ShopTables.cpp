/*
 * Describes the shop, VIP and recharge files to the base class Table and answers lookups in them.
 * Each constructor lists the columns in the order of the file, which can differ from the order of
 * the struct's fields, and names a key if rows are found by a value. The getters then return a row
 * by that key, by its position or by a scan. After a load, some tables publish a count, the
 * highest VIP level or a copied row in globals. CMoneyTreeVipData has to be loaded before
 * CZhanliTiliPurchase is queried, because it sets the limit that the query checks.
 */
#include "Classes/Data/ShopTables.h"

#include <algorithm>

namespace Halvorn {

// Keeps the value 0 until CMoneyTreeVipData has loaded at least one row. Until then,
// GetZhanliTiliPurchaseByIndex reports a miss for all levels from 1.
int32_t MAX_VIP_CLASS = 0;

// --- VIP levels ---

CVipInfoData::CVipInfoData()
    : Table({.name = "CVipInfoData",
             .columnCount = 42,
             .columns = {&Row::level, &Row::recharge, &Row::privileges},
             .key = &Row::level,
             .lastDuplicateWins = true,
             .completeRow =
                 [](Row& row) {
                   // Negative numbers in the file count as 0.
                   row.level = std::max(row.level, 0);
                   row.recharge = std::max(row.recharge, 0);
                 },
             .columnCheck = ColumnCheck::None}) {}

const VipInfoData* CVipInfoData::getVipDetailInfo(uint32_t vipLevel) const {
  // A missing level is an error only if the whole table is empty.
  const char* assertion = rows().empty() ? "no data in map" : nullptr;
  // The cast wraps levels above 2147483647 to negative keys, so 4294967295 is looked up as -1.
  return find(static_cast<int32_t>(vipLevel), {kNoLogLine, assertion});
}

// The 18 columns are three numbers and five goods with three columns each. The file has the old
// price before the price, the reverse of the struct, so this list must not be reordered to match
// the fields.
CVipGiftBasedata::CVipGiftBasedata()
    : Table({.name = "CVipGiftBasedata",
             .columnCount = 18,
             .columns = {&Row::vipLevel, &Row::oldPrice, &Row::price, &Row::goods},
             .key = &Row::vipLevel,
             .columnCheck = ColumnCheck::HeaderAndRows}) {}

const _SVipGiftBasedata* CVipGiftBasedata::GetSVipGiftBasedataByID(int32_t vipLevel) const { return find(vipLevel); }

CVipBeforePrice::CVipBeforePrice()
    : Table({.name = "CVipBeforePrice",
             .columnCount = 2,
             .columns = {&Row::vipLevel, &Row::price},
             .log = {.failedLine = "CVipBeforePrice::LoadFromFile(%s).failed"}}) {}

const SVipBeforePrice* CVipBeforePrice::GetVipBeforePriceByIndex(int32_t index) const {
  constexpr int32_t kLastIndex = 10;
  const MissReport report(kNoLogLine, "viplevel Beyond the scope!");
  // Checks only the upper bound. A negative index goes on to at(), which gets the same report.
  if (index <= kLastIndex) return at(index, report);

  // Further rows count as missing.
  reportMiss(report, index);
  return nullptr;
}

// --- Purchases that the VIP level limits ---

CZhanliTiliPurchase::CZhanliTiliPurchase()
    : Table({.name = "CZhanliTiliPurchase",
             .columnCount = 3,
             .columns = {&Row::vipLevel, &Row::energyTimes, &Row::purchasesPerDay}}) {}

const SZhanliTiliPurchase* CZhanliTiliPurchase::GetZhanliTiliPurchaseByIndex(int8_t vipLevel) const {
  const MissReport report(kNoLogLine, "viplevel Beyond the scope!");
  // The level serves as the position, so the file needs one row per level, from 0 and without
  // gaps. If MAX_VIP_CLASS is 12, level 12 reads the thirteenth row, and level 13 is a miss even
  // if the file has a row for it.
  if (vipLevel <= MAX_VIP_CLASS) return at(vipLevel, report);

  // The rows above the highest VIP level count as missing.
  reportMiss(report, vipLevel);
  return nullptr;
}

CPlayerPowerVIPPurchasePrice::CPlayerPowerVIPPurchasePrice()
    : Table({.name = "CPlayerPowerVIPPurchasePrice",
             .columnCount = 3,
             .columns = {&Row::number, &Row::energyPrice, &Row::staminaPrice}}) {}

const SPlayerPowerVIPPurchasePrice* CPlayerPowerVIPPurchasePrice::GetVipPurchaseYuanbaoByIndex(int32_t number) const {
  return atNumber(number);
}

CResetTimes::CResetTimes()
    : Table({.name = "CResetTimes",
             .columnCount = 3,
             .columns = {&Row::vipLevel, &Row::rushRiver, &Row::valley},
             .key = &Row::vipLevel}) {}

const SResetTimes* CResetTimes::GetSResetTimesByVIPLevel(int32_t vipLevel) const {
  return find(vipLevel, "CResetTimes::GetSResetTimesByVIPLevel[%d] failed");
}

CVipShopTimesData::CVipShopTimesData()
    : Table({.name = "CVipShopTimesData",
             .columnCount = 3,
             .columns = {&Row::vipLevel, &Row::times, &Row::priceStep},
             .key = &Row::vipLevel}) {}

const _SVipShopTimesData* CVipShopTimesData::GetVipShopTimesData(int32_t vipLevel) const {
  return find(vipLevel, "CVipShopTimesData::GetVipShopTimesData(int32_t iVipLevel)[%d] failed");
}

// Has no key, because a shop can have several rows, one for each range of replacements. The first
// column is skipped but still counts towards the six.
CRefreshCostByCount::CRefreshCostByCount()
    : Table({.name = "CRefreshCostByCount",
             .columnCount = 6,
             .columns = {unread(0), &Row::shop, &Row::from, &Row::to, &Row::unused4, &Row::price}}) {}

// Returns 0 for an unknown shop as well as for a number outside all ranges, so callers can't tell
// a missing price from a price of 0.
int32_t CRefreshCostByCount::GetRefreshCostByCount(int32_t shop, int32_t number) const {
  constexpr int32_t kMall = 1, kArenaShop = 2;
  const bool isKnownShop = shop == kMall || shop == kArenaShop;
  if (!isKnownShop) return 0;

  const Row* found = findFirst([&](const Row& row) {
    // Both ends belong to the range. With rows for 1 to 2 and 3 to 5, number 2 uses the first row
    // and number 3 the second.
    const bool appliesToNumber = row.from <= number && number <= row.to;
    return row.shop == shop && appliesToNumber;
  });
  return found ? found->price : 0;
}

// --- Money tree ---

CMoneyTreeData::CMoneyTreeData()
    : Table({.name = "CMoneyTreeData",
             .columnCount = 3,
             .columns = {&Row::number, &Row::cost, &Row::tier},
             .key = &Row::number,
             .columnCheck = ColumnCheck::None,
             .log = {.failedLine = "CMoneyTreeData::LoadFromFile(%s).failed"}}) {}

const _SMoneyTreeBaseData* CMoneyTreeData::GetShakeCostByCount(uint32_t number) const {
  return find(static_cast<int32_t>(number));
}

CMoneyTreeVipData::CMoneyTreeVipData()
    : Table({.name = "CMoneyTreeVipData",
             .columnCount = 6,
             .columns = {&Row::vipLevel, &Row::shakes, &Row::welfare, &Row::lotteryDraws, &Row::lastFreeCoolDownStep,
                         &Row::extraRedPackets},
             .key = &Row::vipLevel,
             .columnCheck = ColumnCheck::None}) {}

void CMoneyTreeVipData::onLoaded(bool /*isComplete*/) {
  // With 16 rows, the highest level is 15. This holds only if the levels in the file have no gaps.
  // An empty table keeps the earlier value, since size() - 1 would be -1 and make even level 0 a
  // miss.
  if (size() > 0) MAX_VIP_CLASS = size() - 1;  // the first row is for VIP level 0
}

const _SMoneyTreeVipData* CMoneyTreeVipData::GetMoneyTreeVipData(int32_t vipLevel) const {
  if (rows().empty()) return nullptr;

  // Takes the last row as the one with the highest level, so the file must be in ascending order.
  // If that level is 15, a request for 18 becomes 15, while 7 stays 7. The check for an empty
  // table must come first, because back() needs a row.
  const int32_t highestLevel = rows().back().vipLevel;
  return find(std::min(vipLevel, highestLevel));
}

// --- Recharges ---

int32_t g_mShopRechargeNum = 0;

// The key is the display order and not the id. Rows that keepsRow rejects count neither for
// positions nor for g_mShopRechargeNum.
CShopRechargeData::CShopRechargeData()
    : Table({.name = "CShopRechargeData",
             .columnCount = 11,
             .columns = {&Row::id, &Row::picture, &Row::ingots, &Row::price, &Row::dollarPrice, &Row::name,
                         &Row::description, &Row::product, &Row::tag, &Row::saleState, &Row::displayOrder},
             .key = &Row::displayOrder,
             .keepsRow = [](const Row& row) { return row.saleState == 0 || row.saleState == 1; }}) {}

void CShopRechargeData::onLoaded(bool /*isComplete*/) { g_mShopRechargeNum = size(); }

const SShopRechargeBaseData* CShopRechargeData::GetShopRechargeDataByIndex(int32_t index) const {
  return at(index, "CShopRechargeData::GetShopRechargeDataByIndex[%d] failed");
}

// Display orders can have gaps where offers were dropped, so they aren't positions. If the orders
// 1 and 3 remain, in this sequence, order 3 is at position 1 and order 2 is a miss.
const SShopRechargeBaseData* CShopRechargeData::GetShopRechargeDataByDisplayOrder(int32_t order) const {
  return find(order, "CShopRechargeData::GetShopRechargeDataByDisplayOrder(int32_t order)[%d] failed");
}

// The 22 columns are the id, the ingots, six rewards with three columns each, the times and the
// description.
CChonzhiGiftData::CChonzhiGiftData()
    : Table({.name = "CChonzhiGiftData",
             .columnCount = 22,
             .columns = {&Row::id, &Row::ingots, &Row::rewards, &Row::times, &Row::description},
             .key = &Row::ingots,
             .columnCheck = ColumnCheck::None}) {}

const _SChonzhiGift* CChonzhiGiftData::GetChongzhiGiftDataByYuanBaoCount(int32_t ingots) const { return find(ingots); }

const _SChonzhiGift* CChonzhiGiftData::GetChongzhiGiftDataByIndex(int32_t index) const { return at(index); }

std::array<Goods, 10> g_sFirstChargeGift = {};

CFirstChargeBaseData::CFirstChargeBaseData()
    : Table({.name = "CFirstChargeBaseData", .columnCount = 30, .columns = {&Row::goods}}) {}

void CFirstChargeBaseData::onLoaded(bool /*isComplete*/) {
  // If the file has several rows, the last one counts. An empty table keeps the earlier gift,
  // because back() needs a row.
  if (size() > 0) g_sFirstChargeGift = rows().back().goods;
}

// --- Heroes ---

int32_t g_mShopDuiHuanNum = 0;

CShopDuiHuanData::CShopDuiHuanData()
    : Table({.name = "CShopDuiHuanData", .columnCount = 2, .columns = {&Row::hero, &Row::price}, .key = &Row::hero}) {}

void CShopDuiHuanData::onLoaded(bool /*isComplete*/) { g_mShopDuiHuanNum = size(); }

const ShopDuiHuanBaseData* CShopDuiHuanData::GetShopDuiHuanDataByID(int32_t heroId) const {
  return find(heroId, "CShopDuiHuanData::GetShopDuiHuanDataByID[%d] failed");
}

// Meant for walking through the heroes, with positions from 0 to g_mShopDuiHuanNum - 1.
const ShopDuiHuanBaseData* CShopDuiHuanData::GetShopDuiHuanDataByIndex(int32_t index) const {
  return at(index, "CShopDuiHuanData::GetShopDuiHuanDataByIndex[%d] failed");
}

// Rows are found by position and not by id, so the file must have the row for silver first and the
// row for ingots second.
CPointMoneyData::CPointMoneyData()
    : Table({.name = "CPointMoneyData",
             .columnCount = 5,
             .columns = {&Row::id, &Row::price, &Row::tenPrice, &Row::cooldown, &Row::draws},
             .fixedRows = 2,
             .log = {.failedLine = "CPointMoneyData::LoadFromFile(%s).failed",
                     .rowFailedLine = "SPointPicData::LoadFromFile(%s)-Line(%d) failed!"}}) {}

const SPointMoneyInfo* CPointMoneyData::GetPointMoneyDataByIndex(int32_t index) const {
  return at(index, "CPointMoneyData::GetPointMoneyDataByIndex[%d] failed");
}

}  // namespace Halvorn
