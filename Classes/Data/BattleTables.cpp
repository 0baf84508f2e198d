/*
 * Describes the layout of the battle files to the base class Table, and picks rows for the lineup,
 * the battle log, skill effects and hints. Sentences of the log are drawn at random from the rows
 * that fit, while other lookups go by id or position. Where two files belong together, as with
 * skill effects and the scripted battle, one class is the table of the first file and has a member
 * for the second.
 */
#include "Classes/Data/BattleTables.h"

namespace Halvorn {

// --- The lineup ---

CBattlePosData::CBattlePosData()
    : Table({.name = "CBattlePosData",
             .columnCount = 3,
             .columns = {shortInBinaryFile(&Row::position), shortInBinaryFile(&Row::unused1), &Row::level},
             .fixedRows = 6,
             .columnCheck = ColumnCheck::HeaderAndRows}) {}

// Doesn't compare `position`, which counts from 1, but takes the row at this index, from 0 to 5.
const SBattlePosData* CBattlePosData::GetSBattlePosDataByID(int32_t index) const {
  return at(index, "CBattlePosData::GetSBattlePosDataByID[%d] failed");
}

// --- The battle log ---

CSkillDescData::CSkillDescData()
    : Table({.name = "CSkillDescData", .columnCount = 12, .columns = {&Row::id, unreadText(1), &Row::parts}}) {}

// Several rows can have the same skill id, as variants of the sentence, so the table has no key.
const SBattleDesc* CSkillDescData::GetRandSkillDescData(uint32_t skillId) const {
  return findRandom([&](const Row& row) { return static_cast<uint32_t>(row.id) == skillId; });
}

namespace {

// Values of SBattleDesc::id in sentences about attacks. Each of the first three weapons belongs to a character class.
enum Weapon : int32_t { Sword = 1, Sabre = 2, Zither = 3, AnyWeapon = 4 };

// Decides which rows the table keeps. An attack needs a weapon from 1 to 4, so a row with subject
// 1 and id 5 is dropped. For the other subjects, 2 to 4, the id isn't checked, so it doesn't
// matter whether completeRow has set it yet.
bool isValid(const SBattleDesc& sentence) {
  if (sentence.subject == SBattleDesc::Attack) return sentence.id >= Sword && sentence.id <= AnyWeapon;
  return sentence.subject >= SBattleDesc::FirstTargetHit && sentence.subject <= SBattleDesc::FurtherTargetHit;
}

}  // namespace

CAttackDescData::CAttackDescData()
    : Table({.name = "CAttackDescData",
             .columnCount = 12,
             .columns = {&Row::id, &Row::subject, &Row::parts},
             .completeRow =
                 [](Row& row) {
                   // Only sentences about attacks have an id in the file, see SBattleDesc::id.
                   if (row.subject != Row::Attack) row.id = row.subject;
                 },
             .keepsRow = [](const Row& row) { return isValid(row); }}) {}

// For example, attack 2 becomes weapon 3, the zither, and the choice is among sentences for the
// zither and for any weapon. Attack 3 becomes 4, which leaves only those for any weapon.
const SBattleDesc* CAttackDescData::GetRandAtkDescData(uint32_t attack) const {
  constexpr uint32_t kWeapons = 4;
  if (attack >= kWeapons) return nullptr;

  const int32_t weapon = Sword + static_cast<int32_t>(attack);
  // The subject must be compared too, because ids of other subjects look like weapons: a NoDamage
  // sentence has id 3, the same as Zither.
  return findRandom([&](const Row& row) {
    const bool fitsWeapon = row.id == weapon || row.id == AnyWeapon;
    return row.subject == Row::Attack && fitsWeapon;
  });
}

// For example, defence 2 becomes 2 + 2 = 4, which is FurtherTargetHit. Greater values return null
// before the conversion to a signed number.
const SBattleDesc* CAttackDescData::GetRandDefDescData(uint32_t defence) const {
  constexpr uint32_t kDefences = 3;
  if (defence >= kDefences) return nullptr;

  // The three subjects have successive numbers, in the same order as the values of `defence`.
  const int32_t subject = Row::FirstTargetHit + static_cast<int32_t>(defence);
  return findRandom([&](const Row& row) { return row.subject == subject; });
}

// --- Skill effects ---

BattleSkillEffectData::BattleSkillEffectData()
    : Table({.name = "BattleSkillEffectData",
             .columnCount = 10,
             .columns = {&Row::id, &Row::unused1, &Row::animation, &Row::unused3, &Row::unused4, &Row::unused5,
                         &Row::frameDelay, &Row::repeats, &Row::unused8, &Row::unused9},
             .key = &Row::id,
             .isBinaryFileOptional = true}),
      effects({.name = "BattleSkillEffectData",
               .columnCount = 3,
               .columns = {&_SkillEffectIdConfig::id, unreadText(1), &_SkillEffectIdConfig::type},
               .key = &_SkillEffectIdConfig::id,
               .log = {.functionName = "LoadFromFileId"},
               .isBinaryFileOptional = true}) {}

// First of two steps from an effect to its animation: the `type` of the row found here is the id
// for GetSkillEffectTypeConfigById.
const _SkillEffectIdConfig* BattleSkillEffectData::GetSkillEffectIdConfigById(uint32_t effectId) const {
  return effects.find(static_cast<int32_t>(effectId), "BattleSkillEffectData::GetSkillEffectIdConfigById[%d] failed");
}

// Searches the rows of this class itself, not those of `effects`. A negative `type` passed as the
// argument becomes a huge unsigned number, but the cast restores it: -1 is looked up as -1.
const _BattleSkillEffectTypeConfig* BattleSkillEffectData::GetSkillEffectTypeConfigById(uint32_t animationId) const {
  return find(static_cast<int32_t>(animationId), "BattleSkillEffectData::GetSkillEffectTypeConfigById[%d] failed");
}

// --- Hints ---

HelpAnnounceData::HelpAnnounceData()
    : Table({.name = "HelpAnnounceData",
             .columnCount = 2,
             .columns = {&Row::id, &Row::text},
             .key = &Row::id,
             .isBinaryFileOptional = true}) {}

const _HelpAnnounceConfig* HelpAnnounceData::GetHelpAnnounceConfigById(uint32_t id) const {
  return find(static_cast<int32_t>(id), "HelpAnnounceData::GetHelpAnnounceConfigById[%d] failed");
}

// --- The scripted battle ---

CPlayBattle::CPlayBattle()
    : Table({.name = "CPlayBattle",
             .columnCount = 3,
             .columns = {unread(0), &Row::id, &Row::life},
             .columnCheck = ColumnCheck::None}),
      actions({.name = "CPlayBattle",
               .columnCount = 13,
               .columns = {&_PlayBattleAction::actor, &_PlayBattleAction::skill, &_PlayBattleAction::targetCount,
                           &_PlayBattleAction::targets},
               .columnCheck = TableFile::ColumnCheck::None,
               .log = {.functionName = "LoadFromFileForValue"}}) {}

}  // namespace Halvorn
