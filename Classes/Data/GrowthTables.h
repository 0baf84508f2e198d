#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "Classes/Data/Table.h"

// Growth beyond levels: the skills of a hero and what changing them costs, special training, acupoints, and the
// reincarnation with its trial stages.
namespace Halvorn {

// --- Skills of heroes ---

struct _SHeroSkillBaseData {
  int32_t id;
  int32_t hero;
  int32_t level;  // of the player, at which the slot opens
  int32_t skill;
  int32_t slot;  // from 1
};

class CHeroSkillBaseData : public Table<_SHeroSkillBaseData> {
 public:
  CHeroSkillBaseData();
  std::vector<const _SHeroSkillBaseData*> GetSHeroSkillBaseData(int32_t heroId) const;
};

struct _SRefreshSkillCost {
  int32_t from, to;               // number of the refresh
  std::array<int32_t, 4> prices;  // by the number of slots that stay
};

class CRefreshSkillCost : public Table<_SRefreshSkillCost> {
 public:
  CRefreshSkillCost();
  int32_t GetSRefreshSkillCost(int32_t number, int32_t kind) const;
};

struct _SSkillExchangeBaseData {
  struct Offer {
    int32_t item;  // 0 or less: not shown
    int32_t value;
    int32_t price;  // skill-exchange points

    static Columns<Offer> columns() { return {&Offer::item, &Offer::value, &Offer::price}; }
  };
  int32_t id;
  int32_t race;
  int32_t page;
  std::array<Offer, 20> offers;
};

class CSkillExchangeBaseData : public Table<_SSkillExchangeBaseData> {
 public:
  CSkillExchangeBaseData();
  const _SSkillExchangeBaseData* GetData(int32_t race, int32_t page) const;
  static int32_t GetSizeOfData() { return std::tuple_size_v<decltype(Row::offers)>; }
};

struct _SSkillMergeData {
  int32_t quality;
  const char* text;
  int32_t value2;
  int32_t percent;
  std::array<int32_t, 2> values4;
};

class CSkillMergeData : public Table<_SSkillMergeData> {
 public:
  CSkillMergeData();
  const _SSkillMergeData* GetSkillMergeData(int16_t quality) const;
};

// --- Training ---

struct _SSpecialEnhanceCost {
  int16_t from, to;  // level
  int32_t price;     // silver
};

class CHeroSpecialEnhanceCost : public Table<_SSpecialEnhanceCost> {
 public:
  CHeroSpecialEnhanceCost();
  int32_t GetHeroSpecialEnhanceCost(int32_t level) const;
};

struct _SAcupointBaseData {
  int32_t id;
  int32_t group;
  const char* nextStep;  // shown before the breakthrough into the group
  const char* name;
  int32_t level;  // of the player, required
  int32_t price;  // silver
  int32_t luck;
  int32_t property;
  int32_t value;
  int32_t chance;  // that it opens, in hundredths
  int32_t material;
  int32_t materialCount;
  std::array<int32_t, 3> values12;
};

class CAcupointBaseData : public Table<_SAcupointBaseData> {
 public:
  CAcupointBaseData();
  const _SAcupointBaseData* GetSAcupointBaseData(int32_t acupointId) const;
};

// --- Reincarnation ---

struct _PrimordialSpiritMainData {
  int16_t level;
  int32_t experience;             // to the next level
  std::array<int32_t, 4> values;  // agility, life, outer and inner power
};

struct _ReincarnationData {
  struct Bonus {
    int16_t property;
    int32_t value;

    static Columns<Bonus> columns() { return {&Bonus::property, &Bonus::value}; }
  };
  int8_t level;
  const char* name;
  int16_t spiritLevel;  // required
  int32_t item;         // consumed
  int32_t itemCount;
  std::array<Bonus, 3> bonuses;
  int16_t chapter;  // of trials that the level opens, 0 to 2
  int16_t value12;
  int16_t pictureOffset;
};

class PrimordialSpiritData : public Table<_PrimordialSpiritMainData> {
 public:
  PrimordialSpiritData();
  const _ReincarnationData* getReincarnationDataByLevel(int32_t level) const;
  const _PrimordialSpiritMainData* getPrimordialSpiritMainDataByLevel(int32_t level) const;

  Table<_ReincarnationData> reincarnations;
};

struct _RandomPropertyData {
  int8_t id;
  const char* name;
  const char* description;
  int16_t value3;
  int32_t value4;
  int16_t value5;
  int32_t value6;
  int16_t icon;
};

struct _ReincarnationGuanKaConfig {
  int16_t id;
  int16_t value1;
  const char* title;
  const char* boss;
  const char* skill;
  const char* skillDescription;
  const char* monsters;
  const char* drops;
  int16_t resetRule;  // key of ResetReincarnationGKData; also sent with the battle request
  int16_t value10;
  int16_t icon;
};

class ReincarnationGuanKaData : public Table<_ReincarnationGuanKaConfig> {
 public:
  ReincarnationGuanKaData();
  const _ReincarnationGuanKaConfig* getReincarnationGuanKaConfigById(int32_t stageId) const;
  const _RandomPropertyData* getRandomPropertyDataById(int32_t propertyId) const;

  Table<_RandomPropertyData> properties;
};

struct _GetRandomPropertyConfig {
  int8_t draw;  // number, from 1
  int16_t price;
};

struct _ResetReincarnationGKConfig {
  int16_t id;
  int16_t value1;  // shown in the reset prompt
  int32_t item;    // consumed
  int16_t itemCount;
};

class ResetReincarnationGKData : public Table<_ResetReincarnationGKConfig> {
 public:
  ResetReincarnationGKData();
  const _ResetReincarnationGKConfig* getResetReincarnationGKConfigById(int16_t id) const;
  const _GetRandomPropertyConfig* getRandomPropertyConfigByUsedTimes(int8_t draw) const;

  Table<_GetRandomPropertyConfig> draws;
};

struct _ReinResetChapterConfig {
  uint16_t vipLevel;
  int16_t resets;
};

class ReinResetChapterData : public Table<_ReinResetChapterConfig> {
 public:
  ReinResetChapterData();
  const _ReinResetChapterConfig* GetReinResetChapterConfigByVipLevel(uint16_t vipLevel) const;
};

}  // namespace Halvorn
