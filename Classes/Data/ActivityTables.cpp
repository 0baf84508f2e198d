/*
 * Tells the base class Table how the files of the board events are laid out, and looks up their
 * rows. The constructors list the columns in the order of the file, which can differ from the
 * order of the fields in the row. Lookups go by a key, by position or, for merchants' offers,
 * through an index that onLoaded builds. For a treasure hunt, the row found by the event's id
 * holds the ids with which to look up its prices and rewards.
 */
#include "Classes/Data/ActivityTables.h"

#include "Classes/Core/Logger.h"

namespace Halvorn {

CActivityMappingData::CActivityMappingData()
    : Table({.name = "CActivityMappingData",
             .columnCount = 10,
             .columns = {&Row::server, &Row::activityConfig, &Row::serialChargegift, &Row::holidayChargegift,
                         &Row::yuanbaoCostGift, &Row::silverCostGift, &Row::singleChargegift, &Row::foundationGift,
                         &Row::businessProp, &Row::lotteryActivityData},
             .key = &Row::server}) {}

const _SActivityMappingData* CActivityMappingData::GetActivityMappingData(int32_t serverId) const {
  return find(serverId, "CActivityMappingData::GetActivityMappingData(int32_t serverId)[%d] failed");
}

// The 33 columns are nine from `id` to `kind`, three of them for `unused5`, and 6 * 4 for the
// rewards.
CActivityConfigData::CActivityConfigData()
    : Table({.name = "CActivityConfigData",
             .columnCount = 33,
             .columns = {&Row::id, &Row::name, &Row::description, &Row::oldPrice, &Row::amount, &Row::unused5,
                         &Row::kind, &Row::rewards},
             .key = &Row::id,
             .log = {.refreshedLine = "CActivityConfigData::RefreshFromFile(const char *szPath) sucess"}}) {}

const _SActivityConfigData* CActivityConfigData::GetSActivityConfigDataByID(int32_t activityId) const {
  return find(activityId, "CActivityConfigData::GetSActivityConfigDataByID[%d] failed");
}

CSerialChargegift::CSerialChargegift()
    : Table({.name = "CSerialChargegift",
             .columnCount = 22,
             .columns = {&Row::id, &Row::threshold, &Row::rewards, &Row::unused20, &Row::text},
             .log = {.refreshedLine = "!!!!CSerialChargegift::RefreshFromFile(const char *szPath) success"}}) {}

// The table has no key, so position 0 gives the first row, whatever its id is.
const _SSerialChargegift* CSerialChargegift::GetSSerialChargegiftByID(int32_t position) const {
  return at(position, "CSerialChargegift::GetSSerialChargegiftByID[%d] failed");
}

CMerchantConfigData::CMerchantConfigData()
    : Table({.name = "CMerchantConfigData",
             .columnCount = 11,
             .columns = {&Row::id, &Row::activity, &Row::price, &Row::goods},
             .log = {.refreshedLine = "CMerchantConfigData::RefreshFromFile(const char *szPath) sucess"}}) {}

// Groups the offers by event, in the order of the rows. The lists point to the rows, so the lists
// of an earlier load must be cleared first. Otherwise, they would keep old pointers.
void CMerchantConfigData::onLoaded(bool /*isComplete*/) {
  offersByEvent_.clear();
  for (const Row& row : rows()) {
    offersByEvent_[row.activity].push_back(&row);
  }
}

// The list belongs to the index, so callers can't keep it beyond the next onLoaded.
const CMerchantConfigData::List* CMerchantConfigData::GetSMerchantConfigDataByType(int32_t activityId) const {
  const auto found = offersByEvent_.find(activityId);
  return found != offersByEvent_.end() ? &found->second : nullptr;
}

// Compares both numbers, so offers of different events may share an id.
const _SMerchantConfigData* CMerchantConfigData::GetSMerchantConfigDataByID(int32_t id, int32_t activityId) const {
  const Row* offer = findFirst([&](const Row& row) { return row.id == id && row.activity == activityId; });
  if (!offer) Logger::LogError("CMerchantConfigData::GetSMerchantConfigDataByID[%d, %d] failed", id, activityId);
  return offer;
}

// --- Treasure hunt ---

CLotteryActivityData::CLotteryActivityData()
    : Table({.name = "CLotteryActivityData",
             .columnCount = 11,
             .columns = {&Row::id, &Row::activity, &Row::rule, &Row::unused3, &Row::scoreAward, &Row::rankAward,
                         &Row::unused6},
             .key = &Row::activity,
             .log = {.refreshedLine = "CLotteryActivityData::RefreshFromFile(const char *szPath) sucess"}}) {}

// The key is `activity`, not the row's own `id`.
const _SLotteryActivityData* CLotteryActivityData::GetSLotteryActivityData(int32_t activityId) const {
  return find(activityId, "CLotteryActivityData::GetSLotteryActivityData[%d] failed");
}

namespace {

// Returns the price in a cell such as "1,2,30": the third number, or 0 if there are fewer. The meaning of the first two
// numbers is unknown.
int32_t parsePrice(std::string_view cell) {
  // Has no initial values, so the result for a short cell relies on readNumbers to set all three
  // numbers.
  std::array<int32_t, 3> numbers;
  readNumbers(cell, ',', numbers);
  return numbers[2];
}

// Must not capture anything, because the column list creates the lambda anew for each cell.
constexpr auto readPrice = [](_SLotteryRule& row, std::string_view cell) { row.price = parsePrice(cell); };
constexpr auto readTenPrice = [](_SLotteryRule& row, std::string_view cell) { row.tenPrice = parsePrice(cell); };

}  // namespace

// The entries before unread(5, 12) fill columns 0 to 4, two of them with `unused3`. If that number
// changes, the assertion about unread columns fails. The prize fills columns 13 to 15.
CLotteryRule::CLotteryRule()
    : Table({.name = "CLotteryRule",
             .columnCount = 16,
             .columns = {&Row::id, readPrice, readTenPrice, &Row::unused3, unread(5, 12), &Row::prize},
             .key = &Row::id}) {}

const _SLotteryRule* CLotteryRule::GetSLotteryRule(int32_t ruleId) const {
  return find(ruleId, "CLotteryRule::GetSLotteryRule[%d] failed");
}

CLotteryScoreAward::CLotteryScoreAward()
    : Table({.name = "CLotteryScoreAward", .columnCount = 33, .columns = {&Row::id, &Row::steps}, .key = &Row::id}) {}

const _SLotteryScoreAward* CLotteryScoreAward::GetSLotteryScoreAward(int32_t id) const {
  return find(id, "CLotteryScoreAward::GetSLotteryScoreAward[%d] failed");
}

// One id and eight ranges of five columns each make 41, so another number of ranges needs another
// columnCount.
CLotteryRankAward::CLotteryRankAward()
    : Table({.name = "CLotteryRankAward", .columnCount = 41, .columns = {&Row::id, &Row::ranges}, .key = &Row::id}) {}

const _SLotteryRankAward* CLotteryRankAward::GetSLotteryRankAward(int32_t id) const {
  return find(id, "CLotteryRankAward::GetSLotteryRankAward[%d] failed");
}

}  // namespace Halvorn
