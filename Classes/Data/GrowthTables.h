#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "Classes/Data/Table.h"

// Tables of what strengthens heroes besides their levels and their equipment: skills, special training, acupoints, and
// the reincarnation with its stages.
//
// Nothing uses the fields named `unused`. Their numbers are those of their first columns.
namespace Halvorn {

// --- Skills ---

// A skill that a hero learns when the player reaches a certain level.
struct _SHeroSkillBaseData {
  int32_t id;
  int32_t hero;   // hero id
  int32_t level;  // required player's level
  int32_t skill;  // skill id
  int32_t slot;   // number of open skill slots
};

// The skills that heroes learn by themselves, from HeroskillBasedata.txt.
class CHeroSkillBaseData : public Table<_SHeroSkillBaseData> {
 public:
  CHeroSkillBaseData();
  // Returns the skills of a hero, in the order in which he learns them.
  std::vector<const _SHeroSkillBaseData*> GetSHeroSkillBaseData(int32_t heroId) const;
};

// The prices for replacing a partner's skills by random ones. The player can keep some of the skills.
struct _SRefreshSkillCost {
  // The player's first and last replacement with these prices, counted from 1.
  int32_t from;
  int32_t to;

  std::array<int32_t, 4> prices;  // ingots, by kept skills
};

// The prices for replacing skills, from RefreshSkillCost.txt.
class CRefreshSkillCost : public Table<_SRefreshSkillCost> {
 public:
  CRefreshSkillCost();
  // Returns the price of the player's replacement with this number, counted from 1, or 0 if the table lacks it.
  int32_t GetSRefreshSkillCost(int32_t number, int32_t keptSkills) const;
};

// Skill books of one quality that players of one character class can get for skill points.
struct _SSkillExchangeBaseData {
  // A book and its price. There is none if the item id is 0 or less.
  struct Offer {
    int32_t item;  // item id
    int32_t unused;
    int32_t price;  // skill points

    static Columns<Offer> columns() { return {&Offer::item, &Offer::unused, &Offer::price}; }
  };

  int32_t id;
  int32_t race;  // character class
  int32_t page;  // quality of the books
  std::array<Offer, 20> offers;
};

// The skill books for skill points, from SkillExchange.txt. The file also has the rows of CSkillDuiHuanData.
class CSkillExchangeBaseData : public Table<_SSkillExchangeBaseData> {
 public:
  CSkillExchangeBaseData();
  const _SSkillExchangeBaseData* GetData(int32_t race, int32_t page) const;

  // Returns the number of offers in each row.
  static int32_t GetSizeOfData() { return std::tuple_size_v<decltype(Row::offers)>; }
};

// The chance that a fusion of skill books produces a book of the next quality.
struct _SSkillMergeData {
  int32_t quality;
  const char* text;  // name of the quality, not shown
  int32_t unused2;
  int32_t percent;  // hundredths of a percent per book
  std::array<int32_t, 2> unused4;
};

// The chances of fusions, from SkillsMergeData.txt.
class CSkillMergeData : public Table<_SSkillMergeData> {
 public:
  CSkillMergeData();
  const _SSkillMergeData* GetSkillMergeData(int16_t quality) const;
};

// --- Special training: offers a partner new values of five properties ---

// The price of a special training for a range of the player's levels.
struct _SSpecialEnhanceCost {
  int16_t from;
  int16_t to;
  int32_t price;  // silver
};

// The prices of special training, from HeroEnhanceCost.txt.
class CHeroSpecialEnhanceCost : public Table<_SSpecialEnhanceCost> {
 public:
  CHeroSpecialEnhanceCost();
  // Returns 0 for a level that the table lacks.
  int32_t GetHeroSpecialEnhanceCost(int32_t level) const;
};

// --- Acupoints: points on the lead hero's body that increase his properties once they are open ---

// An acupoint. The player opens them in the order of their ids. Ten acupoints form a meridian, and before the first one
// of the next meridian, the player has to break through to it.
struct _SAcupointBaseData {
  int32_t id;
  int32_t group;  // meridian
  const char* name;

  // An attempt to open the acupoint. A failed attempt increases the player's luck. Once his luck has reached `luck`,
  // the attempt is certain to succeed.
  int32_t level;   // player's lowest level
  int32_t price;   // silver
  int32_t chance;  // percent
  int32_t luck;

  // The effect of the open acupoint.
  int32_t property;  // as in Data::EHeroProperty
  int32_t value;

  // The breakthrough to the meridian.
  const char* nextStep;  // name of the meridian
  int32_t material;      // item id
  int32_t materialCount;

  std::array<int32_t, 3> unused12;
};

// The acupoints, from AcupointBaseData.txt.
class CAcupointBaseData : public Table<_SAcupointBaseData> {
 public:
  CAcupointBaseData();
  const _SAcupointBaseData* GetSAcupointBaseData(int32_t acupointId) const;
};

// --- Reincarnation: the lead hero's rebirth, which increases his properties ---

// A level of the lead hero's primordial spirit, which items raise.
struct _PrimordialSpiritMainData {
  int16_t level;
  int32_t experience;             // needed for the next level
  std::array<int32_t, 4> values;  // agility, stamina, strength, intelligence
};

// A reincarnation of the lead hero.
struct _ReincarnationData {
  // An increase of a property.
  struct Bonus {
    int16_t property;  // as in Data::EHeroProperty
    int32_t value;     // percent

    static Columns<Bonus> columns() { return {&Bonus::property, &Bonus::value}; }
  };

  int8_t level;      // number of the reincarnation
  const char* name;  // text with the bonuses

  // What the reincarnation costs.
  int16_t spiritLevel;  // lowest level of the spirit
  int32_t item;         // item id
  int32_t itemCount;

  std::array<Bonus, 3> bonuses;
  int16_t chapter;  // difficulty of the stages, 0 to 2
  int16_t unused12;

  // Added to the number of the lead hero's pictures, because he looks different after the reincarnation.
  int16_t pictureOffset;
};

// The levels of the primordial spirit, from PrimordialSpirit.txt, and the reincarnations.
class PrimordialSpiritData : public Table<_PrimordialSpiritMainData> {
 public:
  PrimordialSpiritData();
  const _ReincarnationData* getReincarnationDataByLevel(int32_t level) const;
  const _PrimordialSpiritMainData* getPrimordialSpiritMainDataByLevel(int32_t level) const;

  Table<_ReincarnationData> reincarnations;  // from ReincarnationSpirit.txt
};

// An increase of a property that the player can draw for his lead hero.
struct _RandomPropertyData {
  int8_t id;
  const char* name;
  const char* description;
  int16_t property;  // as in Data::EHeroProperty
  int32_t value;
  int16_t unused5;
  int32_t unused6;
  int16_t icon;
};

// A stage of the reincarnation. The player fights the stages one after another.
struct _ReincarnationGuanKaConfig {
  int16_t id;
  int16_t difficulty;  // from 1, with 12 stages each

  // What the screens show.
  const char* title;
  const char* boss;
  const char* skill;
  const char* skillDescription;
  const char* monsters;  // description
  const char* drops;     // names of possible rewards
  int16_t icon;          // icon of the boss

  int16_t resetRule;  // id in ResetReincarnationGKData
  int16_t mission;    // mission id
};

// The stages of the reincarnation, from Reincarnation.txt, and the properties to draw.
class ReincarnationGuanKaData : public Table<_ReincarnationGuanKaConfig> {
 public:
  ReincarnationGuanKaData();
  const _ReincarnationGuanKaConfig* getReincarnationGuanKaConfigById(int32_t stageId) const;
  const _RandomPropertyData* getRandomPropertyDataById(int32_t propertyId) const;

  Table<_RandomPropertyData> properties;  // from ReincarnationProperty.txt
};

// The price of drawing a property.
struct _GetRandomPropertyConfig {
  int8_t draw;    // number of the draw, from 1
  int16_t price;  // ingots
};

// The reward for starting the stages again from the first one. It depends on the last stage that the player has won.
struct _ResetReincarnationGKConfig {
  int16_t id;
  int16_t unused1;
  int32_t item;  // item id
  int16_t itemCount;
};

// The rewards for starting the stages again, from ReincarnationLevelReset.txt, and the prices of draws.
class ResetReincarnationGKData : public Table<_ResetReincarnationGKConfig> {
 public:
  ResetReincarnationGKData();
  const _ResetReincarnationGKConfig* getResetReincarnationGKConfigById(int16_t id) const;

  // Returns the price of the draw with this number, counted from 1.
  const _GetRandomPropertyConfig* getRandomPropertyConfigByUsedTimes(int8_t draw) const;

  Table<_GetRandomPropertyConfig> draws;  // from Propertyextract.txt
};

// How often a player of a VIP level can start the stages of the reincarnation again.
struct _ReinResetChapterConfig {
  uint16_t vipLevel;
  int16_t resets;  // per day
};

// The restarts by VIP level, from ReincarnationLevelResetVip.txt.
class ReinResetChapterData : public Table<_ReinResetChapterConfig> {
 public:
  ReinResetChapterData();
  const _ReinResetChapterConfig* GetReinResetChapterConfigByVipLevel(uint16_t vipLevel) const;
};

}  // namespace Halvorn
