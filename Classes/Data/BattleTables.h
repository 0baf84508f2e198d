#pragma once

#include <array>
#include <cstdint>

#include "Classes/Data/Table.h"

// What battles show: the slots of the lineup, the sentences of the battle log, skill effects, and a scripted battle.
namespace Halvorn {

// Slot of the lineup.
struct SBattlePosData {
  int32_t position;  // number of the slot, from 1
  int32_t value1;
  int32_t level;  // player level that opens the slot
};

class CBattlePosData : public Table<SBattlePosData> {
 public:
  CBattlePosData();
  const SBattlePosData* GetSBattlePosDataByID(int32_t slot) const;  // from 0
};

// --- The battle log ---

// Sentence of the battle log. It consists of texts with names and numbers between them.
struct SBattleDesc {
  struct Part {
    const char* text;

    // What follows the text: 1 the name of the fighter who acts, 2 the name of the target, 3 the damage (with "!" for a
    // critical hit), 4 the damage without "!", 5 the name of the skill. After a 0, the sentence ends.
    int32_t code;

    static Columns<Part> columns() { return {&Part::text, &Part::code}; }
  };

  int32_t id;  // of the skill; or the kind of attack or defence
  std::array<Part, 5> parts;

  int32_t outcome;  // only for CAttackDescData: 1 for an attack, 2 to 4 for a defence
};

// Sentences about skills.
class CSkillDescData : public Table<SBattleDesc> {
 public:
  CSkillDescData();

  // Returns a random sentence of a skill, or null if it has none.
  const SBattleDesc* GetRandSkillDescData(uint32_t skillId) const;
};

// Sentences about attacks without a skill, and about the defence against all attacks.
class CAttackDescData : public Table<SBattleDesc> {
 public:
  CAttackDescData();

  // Returns a random sentence for an attack with a sword (0), a sabre (1), a zither (2) or something else (3).
  const SBattleDesc* GetRandAtkDescData(uint32_t attack) const;

  // Returns a random sentence for the defence of a target: the first target is hit (0), any target takes no damage (1),
  // or a further target is hit (2).
  const SBattleDesc* GetRandDefDescData(uint32_t defence) const;
};

// --- Skill effects ---

// Effect of a skill, and the type of its animation.
struct _SkillEffectIdConfig {
  uint16_t id;
  int16_t type;
};

// Animation of skill effects.
struct _BattleSkillEffectTypeConfig {
  uint16_t id;  // from 100
  int16_t value1;
  uint8_t animation;  // 1: frames "jin_<id>_<0 to 7>.png"
  int16_t value3, value4, value5;
  int16_t frameDelay;  // milliseconds
  uint8_t repeats;     // number of times it is played
  int16_t value8, value9;
};

// The table itself has the types of animations. `ids` assigns them to effects.
class BattleSkillEffectData : public Table<_BattleSkillEffectTypeConfig> {
 public:
  BattleSkillEffectData();
  const _SkillEffectIdConfig* GetSkillEffectIdConfigById(uint32_t id) const;
  const _BattleSkillEffectTypeConfig* GetSkillEffectTypeConfigById(uint32_t typeId) const;

  Table<_SkillEffectIdConfig> ids;
};

// --- Hints ---

// Hint for players. The hub shows one when there is no news.
struct _HelpAnnounceConfig {
  uint16_t id;
  const char* text;
};

class HelpAnnounceData : public Table<_HelpAnnounceConfig> {
 public:
  HelpAnnounceData();
  const _HelpAnnounceConfig* GetHelpAnnounceConfigById(uint32_t id) const;
};

// --- The scripted battle ---

// Fighter of the scripted battle. The first eight rows are the slots of the first team. The other rows are the second
// team.
struct _PlayBattleUnit {
  uint16_t id;  // 0 for an empty slot
  int32_t life;
};

// Action of a fighter. Slots 0 to 7 are the first team, 8 to 15 the second one. An action of slot 0 begins a new round.
struct _PlayBattleAction {
  struct Target {
    uint8_t slot;
    int32_t value;  // change of life

    static Columns<Target> columns() { return {&Target::slot, &Target::value}; }
  };
  uint8_t actor;   // slot
  uint16_t skill;  // id, or 0 for an attack without a skill
  int8_t targetCount;
  std::array<Target, 5> targets;
};

// Battle that the client loads when it starts, before a server has sent one.
class CPlayBattle : public Table<_PlayBattleUnit> {
 public:
  CPlayBattle();
  Table<_PlayBattleAction> actions;
};

}  // namespace Halvorn
