/*
 * Maps the columns of the welfare files to row fields and looks rows up. Each constructor gives
 * the Table base a column count, the columns in file order and, where rows are found by a value, a
 * key. The lookups search by that key, or by place in the tables without one. Three classes also
 * override onLoaded to publish their rows in globals, which hold no rewards until loading has run.
 */
#include "Classes/Data/WelfareTables.h"

namespace Halvorn {

// --- Rewards for logging in and signing in ---

int32_t g_mLoginRewardNum = 0;
const SLoginRewardBaseData* g_pLoginRewardBaseData = nullptr;

// The list follows the file, not the struct: vipLevel comes second here but fourth in the struct.
// A Goods fills three columns, so five numbers and one reward make 5 + 3 = 8. A new column changes
// both the list and the count.
CLoginRewardBaseData::CLoginRewardBaseData()
    : Table({.name = "CLoginRewardBaseData",
             .columnCount = 8,
             .columns = {&Row::id, &Row::vipLevel, &Row::group, &Row::sequence, &Row::unused4, &Row::reward},
             .key = &Row::id,
             .columnCheck = ColumnCheck::HeaderAndRows}) {}

// An incomplete load resets both globals, so a loop over the count runs zero times instead of over
// part of the table.
void CLoginRewardBaseData::onLoaded(bool isComplete) {
  g_mLoginRewardNum = isComplete ? size() : 0;
  // Points into the table's own storage, so it is usable only while the rows stay in place. For a
  // complete but empty table, test the count, since the pointer may not be null.
  g_pLoginRewardBaseData = isComplete ? rows().data() : nullptr;
}

const SLoginRewardBaseData* CLoginRewardBaseData::GetRewardBaseDataByID(int32_t rewardId) const {
  return find(rewardId, {"CLoginRewardBaseData::GetRewardBaseDataByID[%d] failed", "GetRewardBaseDataByID"});
}

int32_t g_iMonthRewardNum = 0;
const SMonthRewardBaseData* g_pMonthRewardBaseData = nullptr;

// One id and five rewards of three columns each: 1 + 5 * 3 = 16.
CMonthRewardBaseData::CMonthRewardBaseData()
    : Table({.name = "CMonthRewardBaseData",
             .columnCount = 16,
             .columns = {&Row::id, &Row::rewards},
             .key = &Row::id,
             .columnCheck = ColumnCheck::HeaderAndRows}) {}

void CMonthRewardBaseData::onLoaded(bool isComplete) {
  g_iMonthRewardNum = isComplete ? size() : 0;
  g_pMonthRewardBaseData = isComplete ? rows().data() : nullptr;
}

const SMonthRewardBaseData* CMonthRewardBaseData::GetMonthRewardBaseDataByID(int32_t day) const {
  return find(day, {"CMonthRewardBaseData::GetMonthRewardBaseDataByID[%d] failed", "GetMonthRewardBaseDataByID"});
}

MonthSignData::MonthSignData()
    : Table({.name = "MonthSignData",
             .columnCount = 5,
             .columns = {&Row::day, &Row::reward, &Row::doubleVipLevel},
             .key = &Row::day}) {}

const _MonthSignReward* MonthSignData::getMonthSignDataByID(int32_t day) const {
  return find(day, "MonthSignData::getMonthSignRewardById[%d] failed");
}

// --- Vitality ---

CVitalityData::CVitalityData()
    : Table({.name = "CVitalityData",
             .columnCount = 7,
             .columns = {&Row::id, &Row::name, &Row::points, &Row::minLevel, &Row::maxLevel, &Row::times,
                         &Row::dailyAction},
             .textLoading = TextLoading::Skipped}) {}

const VitalityInfoData* CVitalityData::getVitalityData(int32_t number) const {
  return atNumber(number, {kNoLogLine, "error EventId"});
}

CVitalityRewardData::CVitalityRewardData()
    : Table({.name = "CVitalityRewardData",
             .columnCount = 17,
             .columns = {&Row::id, &Row::points, &Row::rewards},
             .textLoading = TextLoading::Skipped}) {}

const VitalityRewardData* CVitalityRewardData::getVitalityRewardData(uint32_t number) const {
  return atNumber(number, {kNoLogLine, "error EventId"});
}

// --- Daily tasks ---

CWelfareInfoData::CWelfareInfoData()
    : Table({.name = "CWelfareInfoData",
             .columnCount = 9,
             .columns = {&Row::id, &Row::name, &Row::description, &Row::times, &Row::unused4, &Row::reward,
                         &Row::picture},
             .key = &Row::id,
             .lastDuplicateWins = true}) {}

// The key is signed, so the id is converted: values up to 2147483647 stay the same, while
// 4294967295 becomes -1.
const WelfareInfo* CWelfareInfoData::getWelfareDetailInfo(uint32_t taskId) const {
  return find(static_cast<int32_t>(taskId));
}

// --- Gifts ---

CNewServerAward::CNewServerAward()
    : Table({.name = "CNewServerAward", .columnCount = 16, .columns = {&Row::id, &Row::rewards}, .key = &Row::id}) {}

const _SNewServerAward* CNewServerAward::GetSNewServerAwardByID(int32_t day) const { return find(day); }

CHolidayGiftData::CHolidayGiftData()
    : Table({.name = "CHolidayGiftData", .columnCount = 16, .columns = {&Row::id, &Row::rewards}, .key = &Row::id}) {}

const _SHolidayGiftData* CHolidayGiftData::GetHolidayGiftById(int32_t id) const {
  return find(id, "CHolidayGiftData::GetHolidayGiftById[%d] failed");
}

CCrazy7daysReward::CCrazy7daysReward()
    : Table({.name = "CCrazy7daysReward", .columnCount = 16, .columns = {&Row::id, &Row::rewards}, .key = &Row::id}) {}

const _SCrazy7daysReward* CCrazy7daysReward::GetSCrazy7daysRewardByID(int32_t day) const {
  return find(day, "CCrazy7daysReward::GetSCrazy7daysRewardByID[%d] failed");
}

CNewCharGiftData::CNewCharGiftData()
    : Table({.name = "CNewCharGiftData",
             .columnCount = 4,
             .columns = {&Row::days, &Row::bonus, &Row::multiplier, &Row::description},
             .key = &Row::days}) {}

const _SNewCharGiftData* CNewCharGiftData::GetSNewCharGiftDataByDays(int32_t days) const { return find(days); }

std::array<Goods, 10> g_sGrowGift = {};

CGrowGiftBaseData::CGrowGiftBaseData()
    : Table({.name = "CGrowGiftBaseData",
             .columnCount = 30,
             .columns = {&Row::goods},
             .columnCheck = ColumnCheck::HeaderAndRows}) {}

// Copies the goods of the last row, so the global doesn't depend on the table's storage. Rows of
// an incomplete load count too. Without rows, the earlier goods stay, as back() needs at least one
// row.
void CGrowGiftBaseData::onLoaded(bool /*isComplete*/) {
  if (size() > 0) g_sGrowGift = rows().back().goods;
}

// Five fields and four rewards cover 5 + 4 * 3 = 17 columns, 0 to 16, and unread(17) accounts for
// the last.
CInviteAwardData::CInviteAwardData()
    : Table(
          {.name = "CInviteAwardData",
           .columnCount = 18,
           .columns = {&Row::id, &Row::title, &Row::description, &Row::kind, &Row::invited, &Row::rewards, unread(17)},
           .columnCheck = ColumnCheck::HeaderAndRows,
           .log = {.failedLine = "CInviteAwardData::LoadFromFile(%s).failed"}}) {}

const SInviteAwardData* CInviteAwardData::GetInviteData(int32_t position) const {
  return at(position, {kNoLogLine, "ZhanliData Index Beyond the scope!"});
}

}  // namespace Halvorn
