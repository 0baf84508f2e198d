/*
 * Describes the file columns of the tables for hero growth, from skills to reincarnation, and
 * looks up rows in them. Each constructor hands a layout to Table, with the row's fields in column
 * order and a key where rows are found by a single number. The lookups search by that key, by a
 * range of numbers or by a condition. They find rows only after CGameDataManager has loaded the
 * files. Lookups for a single row return null if there is none, while those for a price return 0.
 */
#include "Classes/Data/GrowthTables.h"

#include "Classes/Core/Logger.h"

namespace Halvorn {

// --- Skills ---

CHeroSkillBaseData::CHeroSkillBaseData()
    : Table({.name = "CHeroSkillBaseData",
             .columnCount = 5,
             .columns = {&Row::id, &Row::hero, &Row::level, &Row::skill, &Row::slot}}) {}

// The table has no key, because a hero can have several rows, so a condition selects them. An
// unknown hero gives an empty vector and no error message from here. The pointers do not pass
// ownership to the caller.
std::vector<const _SHeroSkillBaseData*> CHeroSkillBaseData::GetSHeroSkillBaseData(int32_t heroId) const {
  return findAll([&](const Row& row) { return row.hero == heroId; });
}

// columnCount counts the columns of the file, not the entries of the list: from and to take one
// each, which leaves 4 of the 6 for prices. The two have to be changed together.
CRefreshSkillCost::CRefreshSkillCost()
    : Table({.name = "CRefreshSkillCost", .columnCount = 6, .columns = {&Row::from, &Row::to, &Row::prices}}) {}

// The number selects a row by its range, then keptSkills selects the price within that row. A
// result of 0 can also mean that the lookup failed; the log tells the difference.
int32_t CRefreshSkillCost::GetSRefreshSkillCost(int32_t number, int32_t keptSkills) const {
  const Row* row = findByRange(&Row::from, &Row::to, number);
  // The row is tested before its prices are touched, and both bounds before the index is used.
  // With four prices, keptSkills 3 is the last that works, while 4 and -1 lead to the error below.
  if (row && keptSkills >= 0 && keptSkills < std::ssize(row->prices)) return row->prices[keptSkills];

  // findByRange got no message above, so this line reports both cases: a number outside the ranges
  // and a keptSkills without a price.
  Logger::LogError("CRefreshSkillCost::GetSRefreshSkillCost[%d,%d] failed", number, keptSkills);
  return 0;
}

// The first three fields take a column each, so 60 of the 63 columns belong to offers. No key is
// set, because GetData searches by two fields.
CSkillExchangeBaseData::CSkillExchangeBaseData()
    : Table({.name = "CSkillExchangeBaseData",
             .columnCount = 63,
             .columns = {&Row::id, &Row::race, &Row::page, &Row::offers}}) {}

// Race and page have to match together; the id is not looked at. If several rows match, the first
// one counts. No error message is passed on, so null is the only sign of a missing page.
const _SSkillExchangeBaseData* CSkillExchangeBaseData::GetData(int32_t race, int32_t page) const {
  return findFirst([&](const Row& row) { return row.race == race && row.page == page; });
}

// unread(6, 7) gives column indexes counted from 0, so the layout reaches index 7 and agrees with
// a columnCount of 8.
CSkillMergeData::CSkillMergeData()
    : Table({.name = "CSkillMergeData",
             .columnCount = 8,
             .columns = {&Row::quality, &Row::name, &Row::unused2, &Row::chancePerBook, &Row::unused4, unread(6, 7)},
             .key = &Row::quality}) {}

// The parameter has 16 bits: a caller's 40000 would arrive as -25536 and be searched under that
// number.
const _SSkillMergeData* CSkillMergeData::GetSkillMergeData(int16_t quality) const {
  return find(quality, "CSkillMergeData::GetSkillMergeData(int16_t quality)[%d] failed");
}

// --- Special training ---

CHeroSpecialEnhanceCost::CHeroSpecialEnhanceCost()
    : Table({.name = "CHeroSpecialEnhanceCost", .columnCount = 3, .columns = {&Row::from, &Row::to, &Row::price}}) {}

int32_t CHeroSpecialEnhanceCost::GetHeroSpecialEnhanceCost(int32_t level) const {
  const Row* row =
      findByRange(&Row::from, &Row::to, level, "CHeroSpecialEnhanceCost::GetHeroSpecialEnhanceCost[%d] failed");
  // Turns a missing row into the price 0. The message for that case was already handed to
  // findByRange.
  return row ? row->price : 0;
}

// --- Acupoints ---

CAcupointBaseData::CAcupointBaseData()
    : Table(
          {.name = "CAcupointBaseData",
           .columnCount = 15,
           .columns = {&Row::id, &Row::group, &Row::meridianName, &Row::name, &Row::level, &Row::price, &Row::fullLuck,
                       &Row::property, &Row::value, &Row::chance, &Row::material, &Row::materialCount, &Row::unused12},
           .key = &Row::id}) {}

const _SAcupointBaseData* CAcupointBaseData::GetSAcupointBaseData(int32_t acupointId) const {
  return find(acupointId, "CAcupointBaseData::GetSAcupointBaseData[%d] failed");
}

// --- Reincarnation ---

PrimordialSpiritData::PrimordialSpiritData()
    : Table({.name = "PrimordialSpiritData",
             .columnCount = 6,
             .columns = {&Row::level, &Row::experience, &Row::values},
             .key = &Row::level}),
      reincarnations(
          {.name = "PrimordialSpiritData",
           .columnCount = 14,
           .columns = {&_ReincarnationData::level, &_ReincarnationData::bonusText, &_ReincarnationData::spiritLevel,
                       &_ReincarnationData::item, &_ReincarnationData::itemCount, &_ReincarnationData::bonuses,
                       &_ReincarnationData::difficulty, &_ReincarnationData::unused12,
                       &_ReincarnationData::pictureOffset},
           .key = &_ReincarnationData::level,
           .log = {.functionName = "LoadFromFileRein"}}) {}

// Searches the nested table, whose levels are separate from those of the outer one: level 3 here
// and level 3 in getPrimordialSpiritMainDataByLevel are rows from different files.
const _ReincarnationData* PrimordialSpiritData::getReincarnationDataByLevel(int32_t level) const {
  return reincarnations.find(level, "PrimordialSpiritData::getReincarnationDataByLevel[%d] failed");
}

const _PrimordialSpiritMainData* PrimordialSpiritData::getPrimordialSpiritMainDataByLevel(int32_t level) const {
  return find(level, "PrimordialSpiritData::getPrimordialSpiritMainDataByLevel[%d] failed");
}

// Without the entry unread(2), title would take column 2 and each later field would move by one.
// The nested table has the same name as the outer one, so its functionName is what sets it apart
// in the log settings.
ReincarnationGuanKaData::ReincarnationGuanKaData()
    : Table({.name = "ReincarnationGuanKaData",
             .columnCount = 12,
             .columns = {&Row::id, &Row::difficulty, unread(2), &Row::title, &Row::boss, &Row::skill,
                         &Row::skillDescription, &Row::monsters, &Row::drops, &Row::resetReward, &Row::mission,
                         &Row::icon},
             .key = &Row::id}),
      properties({.name = "ReincarnationGuanKaData",
                  .columnCount = 8,
                  .columns = {&_RandomPropertyData::id, &_RandomPropertyData::name, &_RandomPropertyData::description,
                              &_RandomPropertyData::property, &_RandomPropertyData::value,
                              &_RandomPropertyData::unused5, &_RandomPropertyData::unused6, &_RandomPropertyData::icon},
                  .key = &_RandomPropertyData::id,
                  .log = {.functionName = "LoadFromFileProperty"}}) {}

const _ReincarnationGuanKaConfig* ReincarnationGuanKaData::getReincarnationGuanKaConfigById(int32_t stageId) const {
  return find(stageId, "ReincarnationGuanKaData::getReincarnationGuanKaConfigById[%d] failed");
}

// Expects the id of a property, not of a stage. The two tables number their rows separately, so a
// stage id could find an unrelated row.
const _RandomPropertyData* ReincarnationGuanKaData::getRandomPropertyDataById(int32_t propertyId) const {
  return properties.find(propertyId, "ReincarnationGuanKaData::getRandomPropertyDataById[%d] failed");
}

ResetReincarnationGKData::ResetReincarnationGKData()
    : Table({.name = "ResetReincarnationGKData",
             .columnCount = 4,
             .columns = {&Row::id, &Row::unused1, &Row::item, &Row::itemCount},
             .key = &Row::id}),
      draws({.name = "ResetReincarnationGKData",
             .columnCount = 2,
             .columns = {&_GetRandomPropertyConfig::draw, &_GetRandomPropertyConfig::price},
             .key = &_GetRandomPropertyConfig::draw,
             .log = {.functionName = "LoadFromFileProperty"}}) {}

const _ResetReincarnationGKConfig* ResetReincarnationGKData::getResetReincarnationGKConfigById(int16_t id) const {
  return find(id, "ResetReincarnationGKData::getResetReincarnationGKConfigById[%d] failed");
}

// The parameter holds -128 to 127, so a caller's 130 would arrive as -126. The key is the number
// of the draw, unlike in the outer table, which is searched by id.
const _GetRandomPropertyConfig* ResetReincarnationGKData::getRandomPropertyConfigByUsedTimes(int8_t draw) const {
  return draws.find(draw, "ResetReincarnationGKData::getRandomPropertyConfigByUsedTimes[%d] failed");
}

ReinResetChapterData::ReinResetChapterData()
    : Table({.name = "ReinResetChapterData",
             .columnCount = 2,
             .columns = {&Row::vipLevel, &Row::resets},
             .key = &Row::vipLevel}) {}

// The parameter is unsigned, so a caller's -1 would be looked up as 65535.
const _ReinResetChapterConfig* ReinResetChapterData::GetReinResetChapterConfigByVipLevel(uint16_t vipLevel) const {
  return find(vipLevel, "ReinResetChapterData::GetReinResetChapterConfigByVipLevel[%d] failed");
}

}  // namespace Halvorn
