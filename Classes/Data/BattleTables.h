#pragma once

#include <array>
#include <cstdint>

#include "Classes/Data/Table.h"

// How battles are told and drawn: lineup positions, the sentences of the battle log, skill effects, and the scripted
// opening battle.
namespace Halvorn {

struct SBattlePosData {
  int32_t position;
  int32_t value1;
  int32_t level;  // of the player, at which the position opens
};

class CBattlePosData : public Table<SBattlePosData> {
 public:
  CBattlePosData();
  const SBattlePosData* GetSBattlePosDataByID(int32_t slot) const;
};

// A sentence: after each text comes what its code stands for (0 ends the sentence). The battle screen knows the codes.
struct SBattleDesc {
  struct Part {
    const char* text;
    int32_t code;

    static Columns<Part> columns() { return {&Part::text, &Part::code}; }
  };
  int32_t id;  // the skill, or the kind of attack or defence
  std::array<Part, 5> parts;

  int32_t outcome;  // of the attack table: 1 the attack itself, 2 to 4 a defence
};

class CSkillDescData : public Table<SBattleDesc> {
 public:
  CSkillDescData();
  const SBattleDesc* GetRandSkillDescData(uint32_t skillId) const;
};

class CAttackDescData : public Table<SBattleDesc> {
 public:
  CAttackDescData();
  const SBattleDesc* GetRandAtkDescData(uint32_t attack) const;   // attack kind - 1; those of kind 4 suit every attack
  const SBattleDesc* GetRandDefDescData(uint32_t defence) const;  // 0 hit, 1 without damage, 2 the third case
};

struct _SkillEffectIdConfig {
  uint16_t id;
  int16_t type;
};

struct _BattleSkillEffectTypeConfig {
  uint16_t id;  // from 100 upward
  int16_t value1;
  uint8_t animation;  // 1: eight frames, "jin_<id>_<frame>.png"
  int16_t value3, value4, value5;
  int16_t frameDelay;  // milliseconds
  uint8_t repeats;
  int16_t value8, value9;
};

class BattleSkillEffectData : public Table<_BattleSkillEffectTypeConfig> {
 public:
  BattleSkillEffectData();
  const _SkillEffectIdConfig* GetSkillEffectIdConfigById(uint32_t id) const;
  const _BattleSkillEffectTypeConfig* GetSkillEffectTypeConfigById(uint32_t typeId) const;

  Table<_SkillEffectIdConfig> ids;
};

struct _HelpAnnounceConfig {
  uint16_t id;
  const char* text;
};

class HelpAnnounceData : public Table<_HelpAnnounceConfig> {
 public:
  HelpAnnounceData();
  const _HelpAnnounceConfig* GetHelpAnnounceConfigById(uint32_t id) const;
};

// --- The scripted opening battle ---

// A fighter. The first eight rows are the player's side, an id of 0 an empty place there; the others are the opponents.
struct _PlayBattleUnit {
  uint16_t id;
  int32_t life;
};

// One action; one of actor 0 begins a new round.
struct _PlayBattleAction {
  struct Target {
    uint8_t slot;
    int32_t value;  // below 0: damage

    static Columns<Target> columns() { return {&Target::slot, &Target::value}; }
  };
  uint8_t actor;
  uint16_t skill;
  int8_t targetCount;
  std::array<Target, 5> targets;
};

class CPlayBattle : public Table<_PlayBattleUnit> {
 public:
  CPlayBattle();
  Table<_PlayBattleAction> actions;
};

}  // namespace Halvorn
