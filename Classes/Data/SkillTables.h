#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "Classes/Data/Table.h"

// Skills, the states that they cause, exploration, trials and heart methods.
namespace Halvorn {

// One level of a skill. Each level has a row and an id of its own.
struct SKillBaseData {
  struct Effect {
    int32_t kind;
    int32_t value;  // two thirds of the file's number
    int32_t growth;

    static Columns<Effect> columns() { return {&Effect::kind, &Effect::value, &Effect::growth}; }
  };
  struct State {
    int32_t id;  // of SStateBaseData
    int32_t rounds;

    static Columns<State> columns() { return {&State::id, &State::rounds}; }
  };

  int32_t id;
  const char* name;
  int32_t icon;
  std::array<Effect, 3> effects;  // used only by the server
  std::array<int32_t, 3> values12;
  int32_t quality;
  int32_t type;        // 1 attack, 2 defence, 3 help, 4 healing, 5 control
  int32_t effectKind;  // 1 damage, 2 healing, 3 help, 4 hindrance
  int32_t subType;     // 1 for a skill that works without being used
  int32_t target;      // 1 one opponent, 2 three opponents, 3 all opponents, 4 the own team, 5 the hero himself
  std::array<int32_t, 3> values20;
  int32_t percent;  // chance that a hero uses the skill
  int32_t group;    // id of the skill's first level
  std::array<int32_t, 5> values25;
  int32_t cost;       // rage
  int32_t sortValue;  // unused
  std::array<int32_t, 6> values32;

  int32_t experience;         // needed for the next level; 0 at the highest
  int32_t bookItem;           // id of the book that raises a partner's skill
  int32_t offeredExperience;  // given to another skill that eats this one

  std::array<State, 5> states;
  int32_t moves;          // 1: the hero leaps to the target
  const char* animation;  // of the hero
  const char* effect;     // animation at each target, or "0"
  const char* effectText;
  int32_t level;
  const char* description;
  int32_t cutIn;  // above 0 if a picture announces the skill; unused
  const char* sound;
};

class CSkillBaseData : public Table<SKillBaseData> {
 public:
  CSkillBaseData();
  const SKillBaseData* GetSkillBaseDataByID(int32_t skillId) const;
};

// State of a hero, such as being poisoned, or the bonus of a gem. It changes his battle properties.
struct SStateBaseData {
  struct Effect {
    int32_t valueKind;  // 2 if `amount` is a number of points, else it is a percentage
    int32_t property;   // number of the battle property
    int32_t amount;

    static Columns<Effect> columns() { return {&Effect::valueKind, &Effect::property, &Effect::amount}; }
  };
  int32_t id;
  char name[24];
  int32_t value2;
  int32_t spellType;  // kind of state, 1 to 6
  std::array<int32_t, 8> values4;
  std::array<Effect, 10> effects;
  std::array<int32_t, 8> values42;
};

class CStateBaseData : public Table<SStateBaseData> {
 public:
  CStateBaseData();
  const SStateBaseData* GetStateBaseDataByID(int32_t stateId) const;
};

// Animation that UIExt::EffectNode plays.
struct SEffectBaseData {
  int32_t id;
  int32_t frames;  // number of frames; the last one isn't shown
};

class CEffectBaseData : public Table<SEffectBaseData> {
 public:
  CEffectBaseData();
  const SEffectBaseData* GetEffectBase(int32_t effectId) const;
};

// --- Exploration ---

// Cave that the player's heroes can explore for skills.
struct SSkillTanSuoInfo {
  // What the heroes can find. `kind` and `id` have the same meaning as in Goods.
  struct Find {
    int32_t kind;
    int32_t id;  // 0 for nothing

    static Columns<Find> columns() { return {&Find::kind, &Find::id}; }
  };
  int32_t id;
  const char* name;
  int32_t value2;
  int32_t price;  // silver
  std::array<Find, 4> finds;
  std::array<int32_t, 6> values12;
};

class CSkillTanSuoData : public Table<SSkillTanSuoInfo> {
 public:
  CSkillTanSuoData();
  const SSkillTanSuoInfo* GetSkillTanSuoDataByID(int32_t index) const;  // from 0
};

// Number of explorations a day, and their price in ingots.
struct _SkillTanSuoSpend {
  uint32_t vipLevel;
  int32_t value1;  // explorations for silver

  // The price depends on the number of explorations that are left today: it is the element (left + 49) / 50.
  std::array<int32_t, 11> prices;

  int32_t value13;  // explorations for ingots
};

class CSkillTanSuoSpendData : public Table<_SkillTanSuoSpend> {
 public:
  CSkillTanSuoSpendData();
  const _SkillTanSuoSpend* GetSkillTanSuoSpendDataByID(int32_t vipLevel) const;
};

// --- Exchange ---

// Skill that the player can get for skill pieces. The file also contains offers of another shop, whose ids aren't those
// of skills. CSkillExchangeBaseData reads these.
struct SkillDuiHuanBaseData {
  int32_t skill;  // id
  int32_t price;  // skill pieces
};

class CSkillDuiHuanData : public Table<SkillDuiHuanBaseData> {
 public:
  CSkillDuiHuanData();
  const SkillDuiHuanBaseData* GetSkillDuiHuanDataByID(int32_t skillId) const;
  const SkillDuiHuanBaseData* GetSkillDuiHuanDataByIndex(int32_t index) const;

 private:
  void loaded(bool whole) override;
};
extern int32_t g_mDuiHuanNum;  // number of rows in CSkillDuiHuanData

// --- Trials ---

// A *trial* is a chapter of five bosses. Chapters 1 to 3 are the venture, chapters 4 to 7 the heart demons.

// Boss of a trial.
struct _HeartDemonsLine {
  int16_t chapter;
  std::array<const char*, 5> texts;  // chapter, stage, name, description, rewards
  int16_t battle;                    // id of the mission
  int16_t level;                     // required player level
};

struct _HeartDemonsConfig {
  int16_t chapter;
  std::array<_HeartDemonsLine, 5> stages;
};

// Conditions of a trial.
struct _DemonsAndRushTimesConfig {
  int16_t chapter;
  int16_t level;     // required player level
  int16_t attempts;  // per day
};

// The rows of the table are the bosses. `times` has the conditions.
class HeartDemonsBattleData : public Table<_HeartDemonsLine> {
 public:
  HeartDemonsBattleData();
  const _HeartDemonsConfig* getHeartDemonsBattleDataByType(int32_t chapter) const;
  const _DemonsAndRushTimesConfig* getDemonsAndRushTimesConfigDataByType(int32_t chapter) const;

  Table<_DemonsAndRushTimesConfig> times;

 private:
  void loaded(bool whole) override;

  std::vector<_HeartDemonsConfig> chapters_;
};

// --- Heart methods ---

// *Heart method*: a technique that a hero practises for better battle properties.
struct _HeartPracticeConfig {
  int32_t id;
  int16_t type;
  uint8_t quality;
  int32_t icon;
  const char* name;
  const char* valueFormat;  // text of the bonus, with a %d
  int16_t property;         // number of the battle property
  int32_t value;            // bonus at level 0
  int32_t growth;           // with each level
  const char* levels;       // total experience at the beginning of each level: "0,100,300"
  int32_t value10;          // experience from converting the method
};

class HeartPracticeData : public Table<_HeartPracticeConfig> {
 public:
  HeartPracticeData();
  const _HeartPracticeConfig* GetHeartPracticeDataById(uint32_t id) const;
};

}  // namespace Halvorn
