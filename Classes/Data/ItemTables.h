#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "Classes/Data/HeroTables.h"
#include "Classes/Data/Table.h"

// Items, gems and equipment.
namespace Halvorn {

// --- Items and gems ---

struct SItemBaseData {
  int32_t id;
  char name[24];
  int32_t type;  // 2 and 5 packages, 4 gem, 7 skill book
  int32_t icon;
  const char* description;
  const char* secondText;
  int32_t value6;
  int32_t sellPrice;
  int32_t giftPackageTag;  // 1 for a gift package
  int32_t pileLimit;
  int32_t levelLimit;
  int32_t race;        // it is meant for
  int32_t buyLimit;    // of one purchase
  int32_t mergeCount;  // consumed by one merge
  int32_t countPerUse;
  int32_t quality;
  std::array<int32_t, 3> values16;
  int32_t consumeValue;  // added when it is used
  int32_t nestedBuff;    // state that a gem grants
  const char* text21;
  int32_t nestedLevel, nestedType;  // of a gem
  int32_t giftBoxItem;              // what is in the box; of a skill book the skill
  int32_t value25;
  int32_t enterLayer;  // 0: used on the spot; 1 to 6: opens the screen that uses it
  int32_t useFlag;     // 0 cannot be used; 2 asks how many of a pile
  int32_t needItem;    // key of a box
  int32_t forgePrice;
};

class CItemBaseDataList : public Table<SItemBaseData> {
 public:
  CItemBaseDataList();
  const SItemBaseData* GetItemBaseByID(int32_t itemId) const;
  std::vector<const SItemBaseData*> GetItemBaseDataByQuality(int32_t quality) const;  // the skill books
};

struct SGemMerge {
  int32_t gem;
  int32_t value1;
  const char* text;
  std::array<int32_t, 2> values3;
  int32_t result;
  int32_t costFactor;  // silver: merges x factor x factor x 10000
};

class CBaoshiHechengBaseData : public Table<SGemMerge> {
 public:
  CBaoshiHechengBaseData();
  const SGemMerge* GetBaoshiHechengBase(int32_t gem) const;
};

// --- Equipment ---

struct SEquipBaseData {
  struct Property {
    uint8_t kind;
    int32_t value;

    static Columns<Property> columns() { return {&Property::kind, &Property::value}; }
  };
  int32_t id;
  char name[25];
  int32_t icon;
  int32_t raceLimit;  // 4 for any race: monsters of its level wear it, too
  int32_t type;       // 1 to 10, the place on the hero
  int32_t quality;
  const char* description;
  int32_t levelLimit;    // as it is shown; worn from ten below
  int32_t reforgePrice;  // silver
  int32_t forgePrice;
  int32_t value10;
  int32_t firstHolePrice;             // silver
  std::array<int32_t, 3> punchItems;  // for the gem holes 2 to 4
  int32_t maxEnhanceLevel;
  int32_t enhanceItem;
  int32_t exclusive;  // 100 and more: for one hero
  std::array<int32_t, 2> values18;
  std::array<Property, 2> baseProperties;
  int32_t scoreGrowth;  // percent a level of enhancement
  int32_t maxGems;
  int32_t nextRank;                      // what it becomes by its next rank-up, 0 for nothing
  std::array<SBaseProperty, 3> growing;  // of the properties 3, 8 and 9
  std::array<int32_t, 2> divine;         // artifact ids; a star each
  int32_t star;                          // a third star
  int32_t sellPrice;
  int32_t smeltId;
  int32_t suit;

  // What the piece has of a property of its wearer, and gains by each level of enhancement; none for most.
  const SBaseProperty* property(size_t kind) const;
};

class CEquipBaseDataList : public Table<SEquipBaseData> {
 public:
  CEquipBaseDataList();
  const SEquipBaseData* GetEquipBaseByID(int32_t equipId) const;
};

// The highest extra properties of a quality.
struct SEquipExtPropBaseData {
  struct Limit {
    int32_t property, value;

    static Columns<Limit> columns() { return {&Limit::property, &Limit::value}; }
  };
  int32_t quality;
  std::array<Limit, 8> limits;
};

class CEquipExtPropBaseDataList : public Table<SEquipExtPropBaseData> {
 public:
  CEquipExtPropBaseDataList();
  const SEquipExtPropBaseData* GetEquipExtPropBaseByID(int32_t quality) const;
};

struct SEquipXilianBaseData {
  int32_t value0;
  int32_t id;
  std::array<int32_t, 7> values2;
};

class CEquipXilianBaseData : public Table<SEquipXilianBaseData> {
 public:
  CEquipXilianBaseData();
  const SEquipXilianBaseData* GetEquipXilianBase() const;  // the one with the smallest id
};

struct SEquipJinjieBaseData {
  struct Material {
    int32_t item, count, value;

    static Columns<Material> columns() { return {&Material::item, &Material::count, &Material::value}; }
  };
  int32_t id;
  int32_t equip;  // that is advanced
  std::array<Material, 5> materials;
};

class CEquipJinjieBaseData : public Table<SEquipJinjieBaseData> {
 public:
  CEquipJinjieBaseData();
  const SEquipJinjieBaseData* GetEquipJinjieBase(int32_t equip) const;
};

}  // namespace Halvorn
