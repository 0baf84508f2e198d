#include "Classes/Data/BattleTables.h"

namespace Halvorn {

CBattlePosData::CBattlePosData()
    : Table({.name = "CBattlePosData",
             .width = 3,
             .columns = {inBinaryShort(&Row::position), inBinaryShort(&Row::value1), &Row::level},
             .fixedRows = 6,
             .check = Check::HeaderAndRows}) {}

const SBattlePosData* CBattlePosData::GetSBattlePosDataByID(int32_t slot) const {
  return at(slot, "CBattlePosData::GetSBattlePosDataByID[%d] failed");
}

CSkillDescData::CSkillDescData()
    : Table({.name = "CSkillDescData", .width = 12, .columns = {&Row::id, unreadText(1), &Row::parts}}) {}

const SBattleDesc* CSkillDescData::GetRandSkillDescData(uint32_t skillId) const {
  return draw([&](const Row& row) { return static_cast<uint32_t>(row.id) == skillId; });
}

CAttackDescData::CAttackDescData()
    : Table({.name = "CAttackDescData",
             .width = 12,
             .columns = {&Row::id, &Row::outcome, &Row::parts},
             .prepare =
                 [](Row& row) {
                   if (row.outcome != 1) row.id = row.outcome;
                 },
             .keep = [](const Row& row) { return row.id >= (row.outcome == 1 ? 1 : 2) && row.id <= 4; }}) {}

const SBattleDesc* CAttackDescData::GetRandAtkDescData(uint32_t attack) const {
  constexpr int32_t everyAttack = 4;
  if (attack >= everyAttack) return nullptr;
  const auto kind = static_cast<int32_t>(attack + 1);
  return draw([&](const Row& row) { return row.outcome == 1 && (row.id == kind || row.id == everyAttack); });
}

const SBattleDesc* CAttackDescData::GetRandDefDescData(uint32_t defence) const {
  return draw([&](const Row& row) { return row.outcome > 1 && static_cast<uint32_t>(row.outcome - 2) == defence; });
}

BattleSkillEffectData::BattleSkillEffectData()
    : Table({.name = "BattleSkillEffectData",
             .width = 10,
             .columns = {&Row::id, &Row::value1, &Row::animation, &Row::value3, &Row::value4, &Row::value5,
                         &Row::frameDelay, &Row::repeats, &Row::value8, &Row::value9},
             .key = &Row::id,
             .binaryMayLack = true}),
      ids({.name = "BattleSkillEffectData",
           .width = 3,
           .columns = {&_SkillEffectIdConfig::id, unreadText(1), &_SkillEffectIdConfig::type},
           .key = &_SkillEffectIdConfig::id,
           .log = {.loader = "LoadFromFileId"},
           .binaryMayLack = true}) {}

const _SkillEffectIdConfig* BattleSkillEffectData::GetSkillEffectIdConfigById(uint32_t id) const {
  return ids.find(static_cast<int32_t>(id), "BattleSkillEffectData::GetSkillEffectIdConfigById[%d] failed");
}

const _BattleSkillEffectTypeConfig* BattleSkillEffectData::GetSkillEffectTypeConfigById(uint32_t typeId) const {
  return find(static_cast<int32_t>(typeId), "BattleSkillEffectData::GetSkillEffectTypeConfigById[%d] failed");
}

HelpAnnounceData::HelpAnnounceData()
    : Table({.name = "HelpAnnounceData",
             .width = 2,
             .columns = {&Row::id, &Row::text},
             .key = &Row::id,
             .binaryMayLack = true}) {}

const _HelpAnnounceConfig* HelpAnnounceData::GetHelpAnnounceConfigById(uint32_t id) const {
  return find(static_cast<int32_t>(id), "HelpAnnounceData::GetHelpAnnounceConfigById[%d] failed");
}

CPlayBattle::CPlayBattle()
    : Table({.name = "CPlayBattle", .width = 3, .columns = {unread(0), &Row::id, &Row::life}, .check = Check::None}),
      actions({.name = "CPlayBattle",
               .width = 13,
               .columns = {&_PlayBattleAction::actor, &_PlayBattleAction::skill, &_PlayBattleAction::targetCount,
                           &_PlayBattleAction::targets},
               .check = TableFile::Check::None,
               .log = {.loader = "LoadFromFileForValue"}}) {}

}  // namespace Halvorn
