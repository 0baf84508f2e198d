#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "Classes/Data/Table.h"

// Tables of the skills and the states that they cause, of the exploration for skills, the trials and the heart methods.
//
// Fields such as `unused3` store columns that nothing uses.
namespace Halvorn {

// --- Skills ---

// A level of a skill. Each level has a row and an id of its own.
struct SKillBaseData {
  struct Effect {
    int32_t kind;
    int32_t value;  // 67 percent of the number in the file
    int32_t growth;

    static Columns<Effect> columns() { return {&Effect::kind, &Effect::value, &Effect::growth}; }
  };
  struct State {
    int32_t id;      // id of an SStateBaseData, or 0
    int32_t rounds;  // duration of the state

    static Columns<State> columns() { return {&State::id, &State::rounds}; }
  };

  int32_t id;
  int32_t group;  // id of the skill's first level
  int32_t level;
  const char* name;
  int32_t icon;  // number in the name of the picture
  int32_t quality;
  const char* effectText;
  const char* description;

  // Effect of the skill.
  // - `type`: 1 attack, 2 defence, 3 help, 4 healing, 5 control.
  // - `effectKind`: 1 damage, 2 healing, 3 help, 4 hindrance. Battles show no numbers for 3 and 4.
  // - `target`: 1 one opponent, 2 three opponents, 3 all opponents, 4 the own team, 5 the hero himself.
  int32_t type, effectKind, target;
  int32_t subType;    // 1 for a passive skill
  int32_t useChance;  // percent
  int32_t cost;       // energy
  std::array<State, 5> states;

  // Fields that only the server uses.
  std::array<Effect, 3> effects;
  int32_t innerForce;  // 1 inner force, 0 outer force

  // Values for raising the level.
  int32_t experience;         // experience needed for the next level, or 0
  int32_t offeredExperience;  // experience for a skill that is fed with this one
  int32_t bookItem;           // id of the book for a partner's skill

  // Presentation of the skill in a battle.
  int32_t leaps;          // 1 if the hero leaps to his target
  const char* animation;  // animation of the hero
  const char* effect;     // animation at each target, or "0"
  const char* sound;      // file name without its extension
  int32_t cutIn;          // unused

  int32_t sortValue;  // position in lists; unused
  std::array<int32_t, 3> unused12;
  std::array<int32_t, 2> unused21;
  std::array<int32_t, 5> unused25;
  std::array<int32_t, 6> unused32;
};

// The skills, from SkillBaseData.txt.
class CSkillBaseData : public Table<SKillBaseData> {
 public:
  CSkillBaseData();
  const SKillBaseData* GetSkillBaseDataByID(int32_t skillId) const;
};

// --- States and animations ---

// A state of a hero that changes his battle properties, such as poison or the bonus of a gem.
struct SStateBaseData {
  struct Effect {
    int32_t valueKind;  // kind of `amount`: 2 points, otherwise a percentage
    int32_t property;   // a Data::EHeroProperty
    int32_t amount;

    static Columns<Effect> columns() { return {&Effect::valueKind, &Effect::property, &Effect::amount}; }
  };
  int32_t id;
  char name[24];
  int32_t spellType;  // a Data::ESpellType
  std::array<Effect, 10> effects;

  int32_t unused2;
  std::array<int32_t, 8> unused4;
  std::array<int32_t, 8> unused42;
};

// The states, from StateBaseData.txt.
class CStateBaseData : public Table<SStateBaseData> {
 public:
  CStateBaseData();
  const SStateBaseData* GetStateBaseDataByID(int32_t stateId) const;
};

// An animation that UIExt::EffectNode plays.
struct SEffectBaseData {
  int32_t id;
  int32_t frames;  // number of pictures plus 1
};

// The animations, from EffectFrame.dat.
class CEffectBaseData : public Table<SEffectBaseData> {
 public:
  CEffectBaseData();
  const SEffectBaseData* GetEffectBase(int32_t effectId) const;
};

// --- Exploration: sends heroes to a cave to find skills ---

// A cave.
struct SSkillTanSuoInfo {
  // Something that the heroes can find. `kind` and `id` have the same meaning as in Goods.
  struct Find {
    int32_t kind;
    int32_t id;  // 0 for an empty entry

    static Columns<Find> columns() { return {&Find::kind, &Find::id}; }
  };
  int32_t id;
  const char* name;
  int32_t price;  // silver
  std::array<Find, 4> finds;

  int32_t unused2;
  std::array<int32_t, 6> unused12;
};

// The caves, from SkillExplore.dat.
class CSkillTanSuoData : public Table<SSkillTanSuoInfo> {
 public:
  CSkillTanSuoData();
  const SSkillTanSuoInfo* GetSkillTanSuoDataByID(int32_t index) const;  // index counts from 0
};

// Number and prices of the explorations that a player of a VIP level can make per day.
struct _SkillTanSuoSpend {
  uint32_t vipLevel;
  int32_t silverExplorations;  // explorations for silver per day
  int32_t ingotExplorations;   // explorations for ingots per day

  // Prices of an exploration in ingots. If the player has `left` explorations for ingots left today, he pays the price
  // with the index (left + 49) / 50.
  std::array<int32_t, 11> prices;
};

// The explorations by VIP level, from SkillExploreVip.dat.
class CSkillTanSuoSpendData : public Table<_SkillTanSuoSpend> {
 public:
  CSkillTanSuoSpendData();
  const _SkillTanSuoSpend* GetSkillTanSuoSpendDataByID(int32_t vipLevel) const;
};

// --- Exchange ---

// A skill that players can get for skill pieces.
struct SkillDuiHuanBaseData {
  int32_t skill;  // skill id
  int32_t price;  // skill pieces
};

// The skills for skill pieces, from SkillExchange.txt. CSkillExchangeBaseData reads the same file. So this table also
// contains the rows that are meant for the other one. In these rows, `skill` isn't the id of a skill.
class CSkillDuiHuanData : public Table<SkillDuiHuanBaseData> {
 public:
  CSkillDuiHuanData();
  const SkillDuiHuanBaseData* GetSkillDuiHuanDataByID(int32_t skillId) const;
  const SkillDuiHuanBaseData* GetSkillDuiHuanDataByIndex(int32_t index) const;

 private:
  void onLoaded(bool isComplete) override;
};
extern int32_t g_mDuiHuanNum;  // number of rows in CSkillDuiHuanData

// --- Trials: chapters of five bosses. Chapters 1 to 3 are the venture, chapters 4 to 7 the heart demons ---

// A boss of a trial.
struct _HeartDemonsLine {
  int16_t chapter;

  const char* chapterName;
  const char* stageName;
  const char* bossName;
  const char* bossDescription;
  const char* rewardNames;

  int16_t missionId;  // mission against the boss
  int16_t level;      // required player level
};

// A trial.
struct _HeartDemonsConfig {
  int16_t chapter;
  std::array<_HeartDemonsLine, 5> stages;
};

// Required level and daily attempts of a trial.
struct _DemonsAndRushTimesConfig {
  int16_t chapter;
  int16_t level;     // player level
  int16_t attempts;  // attempts per day
};

// The trials, from EvilTask.txt. Each row is one boss of a trial.
class HeartDemonsBattleData : public Table<_HeartDemonsLine> {
 public:
  HeartDemonsBattleData();
  const _HeartDemonsConfig* getHeartDemonsBattleDataByType(int32_t chapter) const;
  const _DemonsAndRushTimesConfig* getDemonsAndRushTimesConfigDataByType(int32_t chapter) const;

  // Required levels and daily attempts of the trials, from EvilTime.txt.
  Table<_DemonsAndRushTimesConfig> conditions;

 private:
  void onLoaded(bool isComplete) override;

  std::vector<_HeartDemonsConfig> trials_;
};

// --- Heart methods: techniques that heroes practise for better battle properties ---

// A heart method.
struct _HeartPracticeConfig {
  int32_t id;
  int16_t type;
  uint8_t quality;
  int32_t icon;  // number in the name of the picture
  const char* name;

  // The bonus that the hero gets.
  const char* valueFormat;  // text with a %d for the value
  int16_t property;         // a Data::EHeroProperty
  int32_t value;            // value at level 0
  int32_t growth;           // increase per level

  const char* levels;           // experience at which each level begins: "0,100,300"
  int32_t convertedExperience;  // experience for converting the method
};

// The heart methods, from EvilEquipBaseData.txt.
class HeartPracticeData : public Table<_HeartPracticeConfig> {
 public:
  HeartPracticeData();
  const _HeartPracticeConfig* GetHeartPracticeDataById(uint32_t id) const;
};

}  // namespace Halvorn
