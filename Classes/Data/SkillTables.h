#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "Classes/Data/Table.h"

// Skills and what they do, the places where they are found, and the heart demons.
namespace Halvorn {

struct SKillBaseData {
  struct Effect {
    int32_t kind;
    int32_t value;  // two thirds of what the file says
    int32_t growth;

    static Columns<Effect> columns() { return {&Effect::kind, &Effect::value, &Effect::growth}; }
  };
  struct State {
    int32_t id;  // key of CStateBaseData
    int32_t rounds;

    static Columns<State> columns() { return {&State::id, &State::rounds}; }
  };
  int32_t id;
  const char* name;
  int32_t icon;
  std::array<Effect, 3> effects;
  std::array<int32_t, 3> values12;
  int32_t quality;
  int32_t type;
  int32_t effectKind;  // 1 damage, 2 gain; 3 and 4 show no numbers
  int32_t subType;
  int32_t target;
  std::array<int32_t, 3> values20;
  int32_t percent;  // of use
  int32_t group;    // the same for all variants of a skill
  std::array<int32_t, 5> values25;
  int32_t cost;  // rage
  int32_t sortValue;
  std::array<int32_t, 6> values32;
  int32_t experience;  // to the next level, 0 at the top
  int32_t bookItem;
  int32_t offeredExperience;  // when it is fed to another skill
  std::array<State, 5> states;
  int32_t moves;          // 1: the hero leaps at its target
  const char* animation;  // of the hero
  const char* effect;     // played on each target; "0" for none
  const char* effectText;
  int32_t level;
  const char* description;
  int32_t cutIn;  // above 0: a picture announces the skill
  const char* sound;
};

class CSkillBaseData : public Table<SKillBaseData> {
 public:
  CSkillBaseData();
  const SKillBaseData* GetSkillBaseDataByID(int32_t skillId) const;
};

struct SStateBaseData {
  struct Effect {
    int32_t valueKind;  // 2 a flat amount, else a percentage
    int32_t property;
    int32_t amount;

    static Columns<Effect> columns() { return {&Effect::valueKind, &Effect::property, &Effect::amount}; }
  };
  int32_t id;
  char name[24];
  int32_t value2;
  int32_t spellType;  // 1 to 6
  std::array<int32_t, 8> values4;
  std::array<Effect, 10> effects;
  std::array<int32_t, 8> values42;
};

class CStateBaseData : public Table<SStateBaseData> {
 public:
  CStateBaseData();
  const SStateBaseData* GetStateBaseDataByID(int32_t stateId) const;
};

struct SEffectBaseData {
  int32_t id;
  int32_t frames;
};

class CEffectBaseData : public Table<SEffectBaseData> {
 public:
  CEffectBaseData();
  const SEffectBaseData* GetEffectBase(int32_t effectId) const;
};

// --- Exploration and exchange ---

struct SSkillTanSuoInfo {
  struct Find {
    int32_t kind, id;  // as in Goods; id 0 for none

    static Columns<Find> columns() { return {&Find::kind, &Find::id}; }
  };
  int32_t id;
  const char* name;
  int32_t price;     // silver
  int32_t duration;  // seconds
  std::array<Find, 4> finds;
  std::array<int32_t, 6> values12;
};

class CSkillTanSuoData : public Table<SSkillTanSuoInfo> {
 public:
  CSkillTanSuoData();
  const SSkillTanSuoInfo* GetSkillTanSuoDataByID(int32_t index) const;
};

struct _SkillTanSuoSpend {
  uint32_t vipLevel;
  int32_t value1;
  std::array<int32_t, 11> prices;  // of the n-th exploration: prices[(n + 49) / 50], n from 1 to 500
  int32_t value13;
};

class CSkillTanSuoSpendData : public Table<_SkillTanSuoSpend> {
 public:
  CSkillTanSuoSpendData();
  const _SkillTanSuoSpend* GetSkillTanSuoSpendDataByID(int32_t vipLevel) const;
};

struct SkillDuiHuanBaseData {
  int32_t skill;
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
extern int32_t g_mDuiHuanNum;

// --- Heart demons ---

struct _HeartDemonsLine {
  int16_t chapter;
  std::array<const char*, 5> texts;  // two titles, name, description, what the boss gives
  int16_t battle;                    // stage number that the battle request carries
  int16_t level;                     // required
};

// A chapter of five stages.
struct _HeartDemonsConfig {
  int16_t chapter;
  std::array<_HeartDemonsLine, 5> stages;
};

struct _DemonsAndRushTimesConfig {
  int16_t chapter;
  int16_t level;     // required of the player
  int16_t attempts;  // a day
};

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

struct _HeartPracticeConfig {
  int32_t id;
  int16_t type;
  uint8_t quality;
  int32_t icon;
  const char* name;
  const char* valueFormat;  // with one number
  int16_t value6;
  int32_t value;  // at level 0
  int32_t growth;
  const char* levels;  // experience of each level, summed up, separated by ","
  int32_t value10;
};

class HeartPracticeData : public Table<_HeartPracticeConfig> {
 public:
  HeartPracticeData();
  const _HeartPracticeConfig* GetHeartPracticeDataById(uint32_t id) const;
};

}  // namespace Halvorn
