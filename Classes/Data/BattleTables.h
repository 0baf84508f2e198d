#pragma once

#include <array>
#include <cstdint>

#include "Classes/Data/Table.h"

// Tables of what battles show: the slots of the lineup, the sentences of the battle log, skill effects, and a scripted
// battle. Also the hints on the hub page.
//
// Fields such as `unused3` store columns that nothing uses.
namespace Halvorn {

// --- The lineup ---

// A slot of the lineup.
struct SBattlePosData {
  int32_t position;  // number of the slot, from 1
  int32_t level;     // player level that opens the slot
  int32_t unused1;
};

// The six slots of the lineup, from BattlePos.txt.
class CBattlePosData : public Table<SBattlePosData> {
 public:
  CBattlePosData();
  const SBattlePosData* GetSBattlePosDataByID(int32_t index) const;  // index counts from 0
};

// --- The battle log ---

// A sentence of the battle log. It consists of texts with names and numbers between them.
struct SBattleDesc {
  // A text, and the value that follows it.
  struct Part {
    const char* text;

    // Kind of the value:
    //   0  nothing, because the sentence ends
    //   1  name of the acting fighter
    //   2  name of the target
    //   3  change of the target's life, with "!" for a critical hit
    //   4  change of the target's life, always without "!"
    //   5  name of the skill
    int32_t code;

    static Columns<Part> columns() { return {&Part::text, &Part::code}; }
  };

  // Skill, weapon or event that the sentence describes:
  // - In CSkillDescData, this is the id of the skill.
  // - In CAttackDescData, it is the weapon for the subject Attack: 1 sword, 2 sabre, 3 zither, 4 any weapon. For the
  //   other subjects, it is the same number as `subject`.
  int32_t id;
  std::array<Part, 5> parts;

  // Event that the sentence describes. Only CAttackDescData has this column.
  enum Subject : int32_t { Attack = 1, FirstTargetHit = 2, NoDamage = 3, FurtherTargetHit = 4 };
  int32_t subject;
};

// The sentences about skills, from SkillDesc.txt.
class CSkillDescData : public Table<SBattleDesc> {
 public:
  CSkillDescData();

  // Returns a random sentence about a skill, or null if there is none.
  const SBattleDesc* GetRandSkillDescData(uint32_t skillId) const;
};

// The sentences about attacks without a skill, and about the targets of all attacks, from AttackDesc.txt.
class CAttackDescData : public Table<SBattleDesc> {
 public:
  CAttackDescData();

  // Returns a random sentence about an attack without a skill. `attack` is the weapon: 0 sword, 1 sabre, 2 zither,
  // 3 another weapon. These numbers are lower by 1 than SBattleDesc::id.
  const SBattleDesc* GetRandAtkDescData(uint32_t attack) const;

  // Returns a random sentence about a target. `defence` is the event: 0 the first target is hit, 1 a target takes no
  // damage, 2 a further target is hit.
  const SBattleDesc* GetRandDefDescData(uint32_t defence) const;
};

// --- Skill effects ---

// A skill effect.
struct _SkillEffectIdConfig {
  uint16_t id;
  int16_t type;  // id of the animation
};

// An animation of skill effects. Its frames are the pictures "jin_<id>_0.png" to "jin_<id>_7.png".
struct _BattleSkillEffectTypeConfig {
  uint16_t id;         // 100, 101, 102 and so on
  uint8_t animation;   // 1 if the pictures exist
  int16_t frameDelay;  // milliseconds per frame
  uint8_t repeats;     // unused

  int16_t unused1;
  int16_t unused3, unused4, unused5;
  int16_t unused8, unused9;
};

// The animations of skill effects, from EffectType.txt.
class BattleSkillEffectData : public Table<_BattleSkillEffectTypeConfig> {
 public:
  BattleSkillEffectData();
  const _SkillEffectIdConfig* GetSkillEffectIdConfigById(uint32_t effectId) const;
  const _BattleSkillEffectTypeConfig* GetSkillEffectTypeConfigById(uint32_t animationId) const;

  // The skill effects, from EffectId.txt.
  Table<_SkillEffectIdConfig> effects;
};

// --- Hints ---

// A hint for players.
struct _HelpAnnounceConfig {
  uint16_t id;
  const char* text;
};

// The hints that the hub page shows while there is no news, from Subtitle.txt.
class HelpAnnounceData : public Table<_HelpAnnounceConfig> {
 public:
  HelpAnnounceData();
  const _HelpAnnounceConfig* GetHelpAnnounceConfigById(uint32_t id) const;
};

// --- The scripted battle ---

// A fighter of the scripted battle.
struct _PlayBattleUnit {
  uint16_t id;  // hero id, or 0 for an empty slot
  int32_t life;
};

// An action of a fighter. Fighters are identified by their slots: 0 to 7 for the first team, 8 to 15 for the second.
struct _PlayBattleAction {
  struct Target {
    uint8_t slot;
    int32_t value;  // change of the target's life

    static Columns<Target> columns() { return {&Target::slot, &Target::value}; }
  };

  // Slot of the acting fighter. Each action of the fighter in slot 0 begins a round.
  uint8_t actor;

  uint16_t skill;  // skill id, or 0 for an attack without a skill
  int8_t targetCount;
  std::array<Target, 5> targets;
};

// A battle from the client's own files. The client loads it before the login, as if a server had sent it. The rows are
// the fighters, from PlayBatttleHero.txt: eight for the slots of the first team, then the second team.
class CPlayBattle : public Table<_PlayBattleUnit> {
 public:
  CPlayBattle();

  // Actions of the scripted battle, from PlayBatttleData.txt.
  Table<_PlayBattleAction> actions;
};

}  // namespace Halvorn
