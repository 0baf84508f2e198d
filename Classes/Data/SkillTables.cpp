/*
 * Describes the files of skills, states, explorations, exchanges, trials and heart methods to the
 * base class Table and answers lookups in them. Most getters search by the table's key, and a few
 * take a position. Two tables change or regroup what they read: CSkillBaseData lowers the effect
 * values of each row, and HeartDemonsBattleData builds trials from successive rows once they are
 * loaded. HeartDemonsBattleData also owns a second table, `conditions`, with its own columns and
 * key. CSkillDuiHuanData publishes its number of rows in a global.
 */
#include "Classes/Data/SkillTables.h"

#include <algorithm>

namespace Halvorn {

// --- Skills ---

CSkillBaseData::CSkillBaseData()
    : Table({.name = "CSkillBaseData",
             .columnCount = 66,
             .columns = {&Row::id,         &Row::name,        &Row::icon,
                         &Row::effects,    &Row::unused12,    &Row::quality,
                         &Row::type,       &Row::effectKind,  &Row::subType,
                         &Row::target,     &Row::innerForce,  &Row::unused21,
                         &Row::useChance,  &Row::group,       &Row::unused25,
                         &Row::cost,       &Row::sortValue,   &Row::unused32,
                         &Row::experience, &Row::bookItem,    &Row::offeredExperience,
                         &Row::states,     &Row::leaps,       &Row::animation,
                         &Row::effect,     unread(54, 60),    &Row::effectText,
                         &Row::level,      &Row::description, &Row::cutIn,
                         &Row::sound},
             .key = &Row::id,
             .completeRow = [](Row& row) {
               // Lowers the values of all effects to 67 percent. The reason is unknown.
               for (Row::Effect& effect : row.effects) {
                 // The cast cuts off the fraction, so 10 becomes 6 and 1 becomes 0. Negative
                 // values move towards 0 as well: -10 becomes -6.
                 effect.value = static_cast<int32_t>(effect.value * 0.67);
               }
             }}) {}

// The effects of the returned skill have the lowered values already, so callers must not apply the
// 67 percent again.
const SKillBaseData* CSkillBaseData::GetSkillBaseDataByID(int32_t skillId) const {
  return find(skillId, "CSkillBaseData::GetSkillBaseDataByID[%d] failed");
}

// --- States and animations ---

CStateBaseData::CStateBaseData()
    : Table({.name = "CStateBaseData",
             .columnCount = 50,
             .columns = {&Row::id, &Row::name, &Row::unused2, &Row::spellType, &Row::unused4, &Row::effects,
                         &Row::unused42},
             .key = &Row::id}) {}

const SStateBaseData* CStateBaseData::GetStateBaseDataByID(int32_t stateId) const {
  return find(stateId, "CStateBaseData::GetStateBaseDataByID[%d] failed");
}

CEffectBaseData::CEffectBaseData()
    : Table({.name = "CEffectBaseData", .columnCount = 2, .columns = {&Row::id, &Row::frames}, .key = &Row::id}) {}

// Passes no message of its own for a missing id, unlike the lookups of skills and states.
const SEffectBaseData* CEffectBaseData::GetEffectBase(int32_t effectId) const { return find(effectId); }

// --- Exploration ---

CSkillTanSuoData::CSkillTanSuoData()
    : Table({.name = "CSkillTanSuoData",
             .columnCount = 18,
             .columns = {&Row::id, &Row::name, &Row::unused2, &Row::price, &Row::finds, &Row::unused12},
             .log = {.failedLine = "CSkillTanSuoData::LoadFromFile(%s).failed",
                     .rowFailedLine = "SkillTanSuoImage::LoadFromFile(%s)-Line(%d) failed!",
                     .successfulLine = "CSkillTanSuoImageFile::LoadFromFile(%s) successful!"}}) {}

// Takes a position from 0, despite its name. The table has no key, so the id column plays no part
// in the lookup.
const SSkillTanSuoInfo* CSkillTanSuoData::GetSkillTanSuoDataByID(int32_t index) const {
  return at(index, "CSkillTanSuoData::GetSkillTanSuoDataByID[%d] failed");
}

// The two log lines spell the class and the function differently, so a search of the log for
// failed loads needs both spellings.
CSkillTanSuoSpendData::CSkillTanSuoSpendData()
    : Table({.name = "CSkillTanSuoSpendData",
             .columnCount = 14,
             .columns = {&Row::vipLevel, &Row::silverExplorations, &Row::prices, &Row::ingotExplorations},
             .key = &Row::vipLevel,
             .log = {.failedLine = "CSkillTanSuoSpendData::LoadFrom(%s).failed",
                     .rowFailedLine = "SkillTanSuoSpendData::LoadFromFile(%s)-Line(%d) failed!"}}) {}

// Looks for exactly this level. A level above the last row is a miss here, whereas
// CMoneyTreeVipData::GetMoneyTreeVipData falls back to its last row.
const _SkillTanSuoSpend* CSkillTanSuoSpendData::GetSkillTanSuoSpendDataByID(int32_t vipLevel) const {
  return find(vipLevel, "CSkillTanSuoSpendData::GetSkillTanSuoSpendDataByID[%d] failed");
}

// --- Exchange ---

int32_t g_mDuiHuanNum = 0;

CSkillDuiHuanData::CSkillDuiHuanData()
    : Table({.name = "CSkillDuiHuanData",
             .columnCount = 2,
             .columns = {&Row::skill, &Row::price},
             .key = &Row::skill,
             .columnCheck = ColumnCheck::None}) {}

// The count is the upper limit for GetSkillDuiHuanDataByIndex: valid positions run from 0 to
// g_mDuiHuanNum - 1. It drops to 0 if the table is empty.
void CSkillDuiHuanData::onLoaded(bool /*isComplete*/) { g_mDuiHuanNum = size(); }

const SkillDuiHuanBaseData* CSkillDuiHuanData::GetSkillDuiHuanDataByID(int32_t skillId) const {
  return find(skillId, "CSkillDuiHuanData::GetSkillDuiHuanDataByID[%d] failed");
}

const SkillDuiHuanBaseData* CSkillDuiHuanData::GetSkillDuiHuanDataByIndex(int32_t index) const {
  return at(index, "CSkillDuiHuanData::GetSkillDuiHuanDataByIndex[%d] failed");
}

// --- Trials ---

HeartDemonsBattleData::HeartDemonsBattleData()
    : Table({.name = "HeartDemonsBattleData",
             .columnCount = 11,
             .columns = {unread(0), &Row::chapter, unread(2), &Row::chapterName, &Row::stageName, &Row::bossName,
                         &Row::bossDescription, &Row::rewardNames, &Row::missionId, &Row::level, unread(10)}}),
      conditions({.name = "HeartDemonsBattleData",
                  .columnCount = 6,
                  .columns = {unread(0), &_DemonsAndRushTimesConfig::chapter, &_DemonsAndRushTimesConfig::level,
                              unread(3, 4), &_DemonsAndRushTimesConfig::attempts},
                  .key = &_DemonsAndRushTimesConfig::chapter,
                  .log = {.functionName = "LoadFromFileTime"}}) {}

// Groups the bosses into trials. The bosses of a trial are successive rows. Ignores an incomplete trial at the end of
// the file.
void HeartDemonsBattleData::onLoaded(bool /*isComplete*/) {
  // Taken from the type of `stages`, so the grouping follows if the size of that array changes.
  // The file must then have as many rows for each trial.
  constexpr size_t kBosses = std::tuple_size_v<decltype(_HeartDemonsConfig::stages)>;
  // Without this, a second load would append its trials to the old ones, and the search would
  // still find the old ones first. Pointers to trials from before the load become invalid here.
  trials_.clear();
  // The sum on the left avoids a subtraction, which would wrap around if there were fewer rows
  // than bosses in a trial. If a trial had 3 bosses, 7 rows would give trials from the rows 0 and
  // 3, and row 6 would be ignored.
  for (size_t first = 0; first + kBosses <= rows().size(); first += kBosses) {
    _HeartDemonsConfig& trial = trials_.emplace_back();
    // Only the first row of the group supplies the chapter, and the other rows aren't compared
    // with it. A row that is missing in the middle of the file therefore shifts the bosses of all
    // later trials.
    trial.chapter = rows()[first].chapter;
    std::copy_n(rows().begin() + first, kBosses, trial.stages.begin());
  }
}

// Searches the trials from onLoaded and not the rows, because a chapter stands for a whole group
// of rows. If two trials have the same chapter, the first one is found. The pointer is valid only
// until the next load.
const _HeartDemonsConfig* HeartDemonsBattleData::getHeartDemonsBattleDataByType(int32_t chapter) const {
  const auto trial = std::ranges::find(trials_, chapter, &_HeartDemonsConfig::chapter);
  if (trial != trials_.end()) return &*trial;

  // The search bypasses the table's own lookups, so the miss has to be reported here.
  reportMiss("HeartDemonsBattleData::getHeartDemonsBattleDataByType[%d] failed", chapter);
  return nullptr;
}

// The conditions come from a separate table, so a chapter can have a trial but no conditions, or
// the reverse. Callers need to check both results for null.
const _DemonsAndRushTimesConfig* HeartDemonsBattleData::getDemonsAndRushTimesConfigDataByType(int32_t chapter) const {
  return conditions.find(chapter, "HeartDemonsBattleData::getDemonsAndRushTimesConfigDataByType[%d] failed");
}

// --- Heart methods ---

HeartPracticeData::HeartPracticeData()
    : Table({.name = "HeartPracticeData",
             .columnCount = 11,
             .columns = {&Row::id, &Row::type, &Row::quality, &Row::icon, &Row::name, &Row::valueFormat, &Row::property,
                         &Row::value, &Row::growth, &Row::levels, &Row::convertedExperience},
             .key = &Row::id}) {}

// An id above 2147483647 becomes negative through the cast, and a miss is then logged with the
// negative number.
const _HeartPracticeConfig* HeartPracticeData::GetHeartPracticeDataById(uint32_t id) const {
  return find(static_cast<int32_t>(id), "HeartPracticeData::GetHeartPracticeDataById[%d] failed");
}

}  // namespace Halvorn
