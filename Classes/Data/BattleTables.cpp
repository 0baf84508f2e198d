#include "Classes/Data/BattleTables.h"

namespace Halvorn {

CBattlePosData::CBattlePosData()
    : Table({.name = "CBattlePosData",
             .width = 3,
             .columns = {shortInBinaryFile(&Row::position), shortInBinaryFile(&Row::value1), &Row::level},
             .fixedRows = 6,
             .check = Check::HeaderAndRows}) {}

const SBattlePosData* CBattlePosData::GetSBattlePosDataByID(int32_t slot) const {
  return at(slot, "CBattlePosData::GetSBattlePosDataByID[%d] failed");
}

// --- The battle log ---

CSkillDescData::CSkillDescData()
    : Table({.name = "CSkillDescData", .width = 12, .columns = {&Row::id, unreadText(1), &Row::parts}}) {}

const SBattleDesc* CSkillDescData::GetRandSkillDescData(uint32_t skillId) const {
  return draw([&](const Row& row) { return static_cast<uint32_t>(row.id) == skillId; });
}

namespace {

// Values of SBattleDesc::outcome in CAttackDescData.
constexpr int32_t kAttack = 1;
constexpr int32_t kFirstDefence = 2;
constexpr int32_t kLastDefence = 4;

// Values of SBattleDesc::id for attacks. Kinds 1 to 3 are the weapons of the three character classes.
constexpr int32_t kFirstAttackKind = 1;
constexpr int32_t kAnyAttackKind = 4;  // fits all attacks

bool isValid(const SBattleDesc& sentence) {
  if (sentence.outcome == kAttack) return sentence.id >= kFirstAttackKind && sentence.id <= kAnyAttackKind;
  return sentence.outcome >= kFirstDefence && sentence.outcome <= kLastDefence;
}

}  // namespace

CAttackDescData::CAttackDescData()
    : Table({.name = "CAttackDescData",
             .width = 12,
             .columns = {&Row::id, &Row::outcome, &Row::parts},
             .prepare =
                 [](Row& row) {
                   const bool isDefence = row.outcome != kAttack;
                   if (isDefence) row.id = row.outcome;
                 },
             .keep = [](const Row& row) { return isValid(row); }}) {}

const SBattleDesc* CAttackDescData::GetRandAtkDescData(uint32_t attack) const {
  constexpr uint32_t kAttackKinds = 4;
  if (attack >= kAttackKinds) return nullptr;

  const int32_t kind = kFirstAttackKind + static_cast<int32_t>(attack);
  return draw([&](const Row& row) {
    const bool fitsAttack = row.id == kind || row.id == kAnyAttackKind;
    return row.outcome == kAttack && fitsAttack;
  });
}

const SBattleDesc* CAttackDescData::GetRandDefDescData(uint32_t defence) const {
  return draw([&](const Row& row) {
    const bool isDefence = row.outcome >= kFirstDefence;
    return isDefence && static_cast<uint32_t>(row.outcome - kFirstDefence) == defence;
  });
}

// --- Skill effects ---

BattleSkillEffectData::BattleSkillEffectData()
    : Table({.name = "BattleSkillEffectData",
             .width = 10,
             .columns = {&Row::id, &Row::value1, &Row::animation, &Row::value3, &Row::value4, &Row::value5,
                         &Row::frameDelay, &Row::repeats, &Row::value8, &Row::value9},
             .key = &Row::id,
             .isBinaryFileOptional = true}),
      ids({.name = "BattleSkillEffectData",
           .width = 3,
           .columns = {&_SkillEffectIdConfig::id, unreadText(1), &_SkillEffectIdConfig::type},
           .key = &_SkillEffectIdConfig::id,
           .log = {.loader = "LoadFromFileId"},
           .isBinaryFileOptional = true}) {}

const _SkillEffectIdConfig* BattleSkillEffectData::GetSkillEffectIdConfigById(uint32_t id) const {
  return ids.find(static_cast<int32_t>(id), "BattleSkillEffectData::GetSkillEffectIdConfigById[%d] failed");
}

const _BattleSkillEffectTypeConfig* BattleSkillEffectData::GetSkillEffectTypeConfigById(uint32_t typeId) const {
  return find(static_cast<int32_t>(typeId), "BattleSkillEffectData::GetSkillEffectTypeConfigById[%d] failed");
}

// --- Hints ---

HelpAnnounceData::HelpAnnounceData()
    : Table({.name = "HelpAnnounceData",
             .width = 2,
             .columns = {&Row::id, &Row::text},
             .key = &Row::id,
             .isBinaryFileOptional = true}) {}

const _HelpAnnounceConfig* HelpAnnounceData::GetHelpAnnounceConfigById(uint32_t id) const {
  return find(static_cast<int32_t>(id), "HelpAnnounceData::GetHelpAnnounceConfigById[%d] failed");
}

// --- The scripted battle ---

CPlayBattle::CPlayBattle()
    : Table({.name = "CPlayBattle", .width = 3, .columns = {unread(0), &Row::id, &Row::life}, .check = Check::None}),
      actions({.name = "CPlayBattle",
               .width = 13,
               .columns = {&_PlayBattleAction::actor, &_PlayBattleAction::skill, &_PlayBattleAction::targetCount,
                           &_PlayBattleAction::targets},
               .check = TableFile::Check::None,
               .log = {.loader = "LoadFromFileForValue"}}) {}

}  // namespace Halvorn
