/*
 * Maps the columns of the event tables to row fields and looks up the loaded rows. Each
 * constructor gives Table a description with the expected column count and the fields in column
 * order, where an array or a nested type takes several columns in a row. The getters then find a
 * row by its position, by the field named as `key`, or by a range of ranks. Two tables do further
 * work in onLoaded: one publishes its row count in a global, the other sorts its rows into lists
 * of pointers. These results are only as current as the last load.
 */
#include "Classes/Data/EventTables.h"

#include "Classes/Core/Assert.h"

namespace Halvorn {

// --- World boss ---

CWorldBossData::CWorldBossData()
    : Table({.name = "CWorldBossData",
             .columnCount = 19,
             .columns = {&Row::id, &Row::unused1, &Row::power, &Row::vipLevel, &Row::countdown, &Row::revivePrice,
                         &Row::inspirePrice, &Row::inspireBonus, &Row::maxInspirations, unread(13, 14),
                         &Row::autoVipLevel, &Row::level, unread(17, 18)},
             .checkText = "CWorldBossData error"}) {}

// The rules are one set for the whole game, so a second row would make the choice ambiguous.
// Callers must handle null.
const WorldBossData* CWorldBossData::getWorldBossConfig() const { return size() == 1 ? at(0) : nullptr; }

CWorldBossList::CWorldBossList()
    : Table({.name = "CWorldBossList",
             .columnCount = 7,
             .columns = {&Row::id, &Row::maxLife, &Row::unused2, &Row::description, &Row::name, &Row::level,
                         &Row::unused6}}) {}

const WorldBossDataInfo* CWorldBossList::getWorldBossList(int32_t index) const { return at(index); }

// --- Extra battles ---

namespace {

// Returns the price of the `number`-th purchase of a day, or 0 if the table lacks it.
int32_t purchasePrice(const Table<SPurchasePrice>& prices, uint32_t number) {
  // The row's position stands for the purchase number, because both price tables leave their first
  // column unread. The fifth purchase takes its price from the fifth row, so the order of the rows
  // in the file matters.
  const SPurchasePrice* row = prices.atNumber(number);
  // A result of 0 can mean a missing row as well as a price of 0, and callers can't tell these
  // apart.
  return row ? row->price : 0;
}

}  // namespace

CBossBuyData::CBossBuyData() : Table({.name = "CBossBuyData", .columnCount = 2, .columns = {unread(0), &Row::price}}) {}

int32_t CBossBuyData::GetCostByID(uint32_t number) const { return purchasePrice(*this, number); }

CFastBattleBuyData::CFastBattleBuyData()
    : Table({.name = "CFastBattleBuyData", .columnCount = 2, .columns = {unread(0), &Row::price}}) {}

int32_t CFastBattleBuyData::GetCostByID(uint32_t number) const { return purchasePrice(*this, number); }

CBossBuyVipData::CBossBuyVipData()
    : Table({.name = "CBossBuyVipData", .columnCount = 2, .columns = {unread(0), &Row::attempts}}) {}

int32_t CBossBuyVipData::GetBossBuyTImesByVipLevel(int32_t vipLevel) const {
  // Positions count from 0, so VIP level 0 uses the first row and VIP level 3 the fourth. The
  // purchase prices above count from 1 instead.
  const Row* row = at(vipLevel);
  return row ? row->attempts : 0;
}

CFastBattleBuyVipData::CFastBattleBuyVipData()
    : Table({.name = "CFastBattleBuyVipData",
             .columnCount = 3,
             .columns = {unread(0), &Row::battles, &Row::freeBattles}}) {}

int32_t CFastBattleBuyVipData::GetBossBuyTImesByVipLevel(int32_t vipLevel) const {
  const Row* row = at(vipLevel);
  // This total includes the free battles. With 5 battles of which 2 are free, the player can buy
  // 3.
  return row ? row->battles : 0;
}

int32_t CFastBattleBuyVipData::GetBossFreeTImesByVipLevel(int32_t vipLevel) const {
  const Row* row = at(vipLevel);
  return row ? row->freeBattles : 0;
}

// --- Noble houses ---

CNobleBattleData::CNobleBattleData()
    : Table({.name = "CNobleBattleData",
             .columnCount = 12,
             .columns = {&Row::id, &Row::difficulty, &Row::picture, &Row::title, &Row::house, &Row::boss, &Row::skill,
                         &Row::description, &Row::dropTip, &Row::dropItems, &Row::missionId, &Row::unused11},
             .key = &Row::id}) {}

const _SNobleBattleData* CNobleBattleData::GetNobleBattleById(int32_t stageId) const {
  return find(stageId, "CNobleBattleData::GetNobleBattleById[%d] failed");
}

// --- Arena and titles ---

CRankAwardData::CRankAwardData()
    : Table({.name = "CRankAwardData",
             .columnCount = 6,
             .columns = {&Row::best, &Row::worst, &Row::silver, &Row::unused3, &Row::honour, &Row::ingots}}) {}

const SRankAward* CRankAwardData::GetRankAwardData(uint32_t rank) const {
  // Both ends belong to the range: a row with `best` 4 and `worst` 10 covers the ranks 4 to 10.
  return findByRange(&Row::best, &Row::worst, rank);
}

// The two values of `unused4` fill columns 4 and 5. The four bonuses then take two columns each, 6
// to 13, which makes 14 in all.
CAchievementBaseData::CAchievementBaseData()
    : Table({.name = "CAchievementBaseData",
             .columnCount = 14,
             .columns = {&Row::id, &Row::name, &Row::description, &Row::color, &Row::unused4, &Row::bonuses},
             .key = &Row::id,
             .columnCheck = ColumnCheck::HeaderAndRows}) {}

const SAchievementData* CAchievementBaseData::GetAchievementDataByID(int32_t titleId) const {
  const bool isNoTitle = titleId <= 0;
  // Ids of 0 or less return before the search, so a player without a title doesn't cause the
  // failure message.
  return isNoTitle ? nullptr : find(titleId, "CAchievementBaseData::Get*****ByID[%d] failed");
}

int32_t g_mFalserankNum = 0;

// `unused1` fills columns 1 to 3, so the name is in column 4. After `unused5` in 5 and 6, three
// heroes with five columns each fill 7 to 21.
CFalserankData::CFalserankData()
    : Table({.name = "CFalserankData",
             .columnCount = 22,
             .columns = {&Row::id, &Row::unused1, &Row::name, &Row::unused5, &Row::heroes},
             .key = &Row::id}) {}

// Counts the rows even after an incomplete load. The count fits GetFalserankDataByIndex, whose
// valid positions run from 0 to one less than this number.
void CFalserankData::onLoaded(bool /*isComplete*/) { g_mFalserankNum = size(); }

const SFalserankData* CFalserankData::GetFalserankDataByIndex(int32_t index) const {
  return at(index, "CFalserankData::GetFalserankDataByIndex[%d] failed");
}

// --- Races ---

CActiveZhanliData::CActiveZhanliData()
    : Table({.name = "CActiveZhanliData",
             .columnCount = 16,
             .columns = {&Row::id, &Row::required, &Row::places, &Row::rewards, &Row::unused15}}) {}

const SActiveZhanliData* CActiveZhanliData::GetZhanliData(int32_t index) const {
  // The index is the position of the goal in the file, not its `id`.
  return at(index, {kNoLogLine, "ZhanliData Index Beyond the scope!"});
}

CActiveChongjiData::CActiveChongjiData()
    : Table({.name = "CActiveChongjiData",
             .columnCount = 16,
             .columns = {&Row::id, &Row::required, &Row::places, &Row::rewards, &Row::unused15}}) {}

const SActiveChongjiData* CActiveChongjiData::GetChongjiData(int32_t index) const {
  return at(index, {kNoLogLine, "ChongjiData Index Beyond the scope!"});
}

// --- Wealth god ---

MammonsData::MammonsData()
    : Table({.name = "MammonsData",
             .columnCount = 11,
             .columns = {&Row::level, &Row::life, &Row::levelUpPrice, &Row::levelUpItem, &Row::levelUpItemCount,
                         &Row::redPack, &Row::redPacketsPerDay, &Row::properties},
             .key = &Row::level}),
      coolDowns({.name = "MammonsData",
                 .columnCount = 3,
                 .columns = {&_MammonsColdBase::number, &_MammonsColdBase::seconds, &_MammonsColdBase::price},
                 .key = &_MammonsColdBase::number,
                 .log = {.functionName = "LoadFromFileCD"}}) {}

const _MammonsBase* MammonsData::getMammonsDataByLevel(int8_t level) const {
  return find(level, "MammonsData::getMammonsDataByLevel[%d] failed");
}

const _MammonsColdBase* MammonsData::getMammonsColdDataByGKLevel(int8_t number) const {
  // Searches the second table, whose key is the number of the cool-down. The level of the wealth
  // god plays no part here, despite the method's name.
  return coolDowns.find(number, "MammonsData::getMammonsColdDataByGKLevel[%d] failed");
}

RedPackData::RedPackData()
    : Table({.name = "RedPackData",
             .columnCount = 4,
             .columns = {&Row::type, &Row::text, &Row::count, unread(3)},
             .key = &Row::type}) {}

const _SRedPackData* RedPackData::getRedPackDataByType(int8_t type) const {
  return find(type, "RedPackData::getRedPackDataByType[%d] failed");
}

// --- Shops ---

CTreasureHouseData::CTreasureHouseData()
    : Table({.name = "CTreasureHouseData",
             .columnCount = 19,
             .columns = {&Row::id, &Row::house, &Row::shop, &Row::item, &Row::price, &Row::quotaPrice, &Row::limitKind,
                         &Row::quotas},
             .key = &Row::item,
             .textLoading = TextLoading::Skipped}) {}

void CTreasureHouseData::onLoaded(bool /*isComplete*/) {
  // The lists point into the table's rows, so entries from an earlier load must go before the new
  // rows are added. Otherwise, they would dangle or appear twice.
  goodsLists_ = {};
  for (const Row& row : rows()) {
    const int32_t listNumber = row.house;
    const bool isKnownList = listNumber >= 1 && listNumber <= std::ssize(goodsLists_);
    // List numbers start at 1 and array positions at 0, so house 3 goes to goodsLists_[2]. A row
    // with house 0 or 4 is reported and left out of the lists, but the others still load. Within a
    // list, the goods keep the order of the rows.
    if (HALVORN_CHECK(isKnownList, "TreasureHouse Index Error!")) goodsLists_[listNumber - 1].push_back(&row);
  }
}

const std::vector<const _STreasureHouse*>* CTreasureHouseData::GetSTreasureHouseDataByHouseType(uint8_t house) const {
  const uint8_t listNumber = house;
  // Without the test for 0, the subtraction below would give an index far outside the array. A
  // valid list without goods isn't null but an empty vector.
  if (listNumber < 1 || listNumber > goodsLists_.size()) return nullptr;
  return &goodsLists_[listNumber - 1];
}

// The table's key is the item id, not the row's `id`, so the argument must be the id of the item
// for sale.
const _STreasureHouse* CTreasureHouseData::GetSTreasureHouseDataByItemID(int32_t itemId) const { return find(itemId); }

CHeraldryExchangeData::CHeraldryExchangeData()
    : Table({.name = "CHeraldryExchangeData",
             .columnCount = 7,
             .columns = {&Row::id, &Row::name, &Row::limit, &Row::price, &Row::unused4, &Row::item, &Row::count},
             .key = &Row::id,
             .textLoading = TextLoading::Skipped}) {}

const HeraldryExchangeData* CHeraldryExchangeData::getHeraldryExchangeData(int32_t id) const { return find(id); }

}  // namespace Halvorn
