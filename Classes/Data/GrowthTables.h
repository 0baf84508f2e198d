#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "Classes/Data/Table.h"

// Tables for strengthening heroes: skills, special training, acupoints, and the reincarnation with its stages.
//
// Fields such as `unused3` store columns that nothing uses.
namespace Halvorn {

// --- Skills ---

// A skill that a hero learns when the player reaches the level `level`. At the same level, a skill slot of the hero
// opens.
struct _SHeroSkillBaseData {
  int32_t id;
  int32_t hero;  // hero id
  int32_t level;
  int32_t skill;  // skill id
  int32_t slot;   // number of the skill slot, from 1
};

// The skills that heroes learn by themselves, from HeroskillBasedata.txt.
class CHeroSkillBaseData : public Table<_SHeroSkillBaseData> {
 public:
  CHeroSkillBaseData();
  // Returns the rows of a hero, in the order in which he learns the skills.
  std::vector<const _SHeroSkillBaseData*> GetSHeroSkillBaseData(int32_t heroId) const;
};

// The prices for replacing a partner's skills by random ones. The more skills the player keeps, the more he pays.
struct _SRefreshSkillCost {
  // The prices apply to the replacements `from` to `to` of a player, counted from 1.
  int32_t from;
  int32_t to;

  std::array<int32_t, 4> prices;  // ingots, by number of kept skills
};

// The prices for replacing skills, from RefreshSkillCost.txt.
class CRefreshSkillCost : public Table<_SRefreshSkillCost> {
 public:
  CRefreshSkillCost();
  // Returns the price of a player's `number`-th replacement. Returns 0 if the table lacks it, or if the player keeps
  // more than three skills.
  int32_t GetSRefreshSkillCost(int32_t number, int32_t keptSkills) const;
};

// The skill books of one quality that players of one character class can get for skill points.
struct _SSkillExchangeBaseData {
  // A book and its price. Entries with the item id 0 or less are empty.
  struct Offer {
    int32_t item;   // item id
    int32_t price;  // skill points
    int32_t unused;

    static Columns<Offer> columns() { return {&Offer::item, &Offer::unused, &Offer::price}; }
  };

  int32_t id;
  int32_t race;  // character class
  int32_t page;  // quality of the books
  std::array<Offer, 20> offers;
};

// The skill books for skill points, from SkillExchange.txt. CSkillDuiHuanData reads the same file, so each of the two
// tables also contains the rows that are meant for the other one.
class CSkillExchangeBaseData : public Table<_SSkillExchangeBaseData> {
 public:
  CSkillExchangeBaseData();
  const _SSkillExchangeBaseData* GetData(int32_t race, int32_t page) const;
  // Returns the length of `offers`, which is the same in each row.
  static int32_t GetSizeOfData() { return std::tuple_size_v<decltype(Row::offers)>; }
};

// The chance that a fusion of skill books produces a book of the next quality.
struct _SSkillMergeData {
  int32_t quality;        // quality of the fused books
  const char* name;       // name of the quality, unused
  int32_t chancePerBook;  // hundredths of a percent
  int32_t unused2;
  std::array<int32_t, 2> unused4;
};

// The chances of fusions by quality, from SkillsMergeData.txt.
class CSkillMergeData : public Table<_SSkillMergeData> {
 public:
  CSkillMergeData();
  const _SSkillMergeData* GetSkillMergeData(int16_t quality) const;
};

// --- Special training ---

// The price of special training for the player levels `from` to `to`. Special training offers a partner new values of
// five properties, which the player accepts or not.
struct _SSpecialEnhanceCost {
  int16_t from;
  int16_t to;
  int32_t price;  // silver
};

// The prices of special training, from HeroEnhanceCost.txt.
class CHeroSpecialEnhanceCost : public Table<_SSpecialEnhanceCost> {
 public:
  CHeroSpecialEnhanceCost();
  // Returns the price for a player level, or 0 if the table lacks the level.
  int32_t GetHeroSpecialEnhanceCost(int32_t level) const;
};

// --- Acupoints ---

// An acupoint: a point on the lead hero's body that increases one of his properties once it is open. The player opens
// the acupoints in the order of their ids. Ten acupoints form a meridian. Before the player can open its first
// acupoint, he has to break through to the meridian.
struct _SAcupointBaseData {
  int32_t id;
  const char* name;
  int32_t group;  // number of the meridian

  // Requirements for an attempt to open the acupoint.
  int32_t level;  // player level
  int32_t price;  // silver

  // The attempt succeeds with the probability `chance`. Each failure increases the player's luck. When his luck reaches
  // `fullLuck`, the next attempt is sure to succeed.
  int32_t chance;  // percent
  int32_t fullLuck;

  // The increase of the lead hero's property.
  int32_t property;  // a Data::EHeroProperty
  int32_t value;

  // The breakthrough to the meridian.
  const char* meridianName;  // name of the meridian
  int32_t material;          // item id
  int32_t materialCount;

  std::array<int32_t, 3> unused12;
};

// The acupoints, from AcupointBaseData.txt.
class CAcupointBaseData : public Table<_SAcupointBaseData> {
 public:
  CAcupointBaseData();
  const _SAcupointBaseData* GetSAcupointBaseData(int32_t acupointId) const;
};

// --- Reincarnation ---

// A level of the lead hero's *reincarnation spirit*. The player raises the level by feeding items to the spirit. In
// spite of the name, this isn't the primordial spirit, which each hero has (see HeroTables.h).
struct _PrimordialSpiritMainData {
  int16_t level;
  int32_t experience;             // experience needed for the next level
  std::array<int32_t, 4> values;  // agility, stamina, strength, intelligence
};

// A reincarnation: the lead hero's rebirth, which increases his properties.
struct _ReincarnationData {
  // An increase of a property.
  struct Bonus {
    int16_t property;  // a Data::EHeroProperty
    int32_t value;     // percent

    static Columns<Bonus> columns() { return {&Bonus::property, &Bonus::value}; }
  };

  int8_t level;  // number of the reincarnation, from 1

  // Requirements for the reincarnation.
  int16_t spiritLevel;  // level of the reincarnation spirit
  int32_t item;         // item id
  int32_t itemCount;

  std::array<Bonus, 3> bonuses;
  const char* bonusText;  // description of the bonuses

  // Difficulty of the stages after this reincarnation, counted from 0. _ReincarnationGuanKaConfig counts from 1.
  int16_t difficulty;

  // Added to the number of the lead hero's pictures, because he looks different after the reincarnation.
  int16_t pictureOffset;

  int16_t unused12;
};

// The levels of the reincarnation spirit, from PrimordialSpirit.txt. A second table contains the reincarnations.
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
  int16_t icon;
  int16_t property;  // a Data::EHeroProperty
  int32_t value;
  int16_t unused5;
  int32_t unused6;
};

// A stage of the reincarnation. The player fights the stages one after the other.
struct _ReincarnationGuanKaConfig {
  int16_t id;
  int16_t difficulty;  // 1 to 3, with 12 stages each

  // Contents of the screens.
  const char* title;
  int16_t icon;       // icon of the boss
  const char* boss;   // name of the boss
  const char* skill;  // name of the boss's skill
  const char* skillDescription;
  const char* monsters;  // description of the monsters
  const char* drops;     // names of possible rewards

  int16_t mission;      // mission id
  int16_t resetReward;  // id in ResetReincarnationGKData
};

// The stages of the reincarnation, from Reincarnation.txt. A second table contains the properties that players can
// draw.
class ReincarnationGuanKaData : public Table<_ReincarnationGuanKaConfig> {
 public:
  ReincarnationGuanKaData();
  const _ReincarnationGuanKaConfig* getReincarnationGuanKaConfigById(int32_t stageId) const;
  const _RandomPropertyData* getRandomPropertyDataById(int32_t propertyId) const;

  Table<_RandomPropertyData> properties;  // from ReincarnationProperty.txt
};

// The price of drawing a property.
struct _GetRandomPropertyConfig {
  int8_t draw;    // number of the day's draw
  int16_t price;  // ingots
};

// The reward for a reset of the stages. After a reset, the player fights the stages again, beginning with the first
// one. The last stage that he has won before decides which reward he gets.
struct _ResetReincarnationGKConfig {
  int16_t id;
  int32_t item;  // item id
  int16_t itemCount;
  int16_t unused1;
};

// The rewards for resets, from ReincarnationLevelReset.txt. A second table contains the prices of drawing properties.
class ResetReincarnationGKData : public Table<_ResetReincarnationGKConfig> {
 public:
  ResetReincarnationGKData();
  const _ResetReincarnationGKConfig* getResetReincarnationGKConfigById(int16_t id) const;
  // Returns the price of the n-th draw of a day. `draw` is n.
  const _GetRandomPropertyConfig* getRandomPropertyConfigByUsedTimes(int8_t draw) const;

  Table<_GetRandomPropertyConfig> draws;  // from Propertyextract.txt
};

// Resets of the reincarnation stages that a VIP level allows.
struct _ReinResetChapterConfig {
  uint16_t vipLevel;
  int16_t resets;  // resets per day
};

// The resets by VIP level, from ReincarnationLevelResetVip.txt.
class ReinResetChapterData : public Table<_ReinResetChapterConfig> {
 public:
  ReinResetChapterData();
  const _ReinResetChapterConfig* GetReinResetChapterConfigByVipLevel(uint16_t vipLevel) const;
};

}  // namespace Halvorn
