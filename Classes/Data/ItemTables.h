#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "Classes/Data/HeroTables.h"
#include "Classes/Data/Table.h"

// Tables of items, gems and equipment.
//
// Nothing uses the fields named `unused`. Their numbers are those of their first columns.
namespace Halvorn {

// --- Items and gems ---

// A kind of item.
struct SItemBaseData {
  int32_t id;
  char name[24];

  // 1 drink, 2 package, 3 material, 4 gem, 5 chest, 6 tonic, 7 skill book.
  int32_t type;

  int32_t quality;
  int32_t icon;
  const char* description;
  const char* secondText;  // where to get it

  int32_t giftPackageTag;  // 1: listed last
  int32_t pileLimit;       // highest number shown
  int32_t sellPrice;       // silver
  int32_t forgePrice;      // smelting points
  int32_t race;            // character class, 1 to 3

  // The use of the item from the bag.
  int32_t useFlag;       // 0 if it is impossible
  int32_t countPerUse;   // items used up at once
  int32_t needItem;      // id of the key, or 0
  int32_t giftBoxItem;   // id of the contained item or skill
  int32_t consumeValue;  // gained stamina or spirit experience

  // Gems.
  int32_t nestedBuff;   // id of the state with the effect
  int32_t nestedLevel;  // from 1
  int32_t nestedType;   // family of the gem
  int32_t mergeCount;   // gems for the next level

  // Limits that no screen checks.
  int32_t levelLimit;  // level of the player
  int32_t buyLimit;    // items per purchase
  int32_t enterLayer;  // screen where the item is used

  int32_t unused6;
  std::array<int32_t, 3> unused16;
  const char* unused21;
  int32_t unused25;
};

// The items, from ItemBaseData.txt.
class CItemBaseDataList : public Table<SItemBaseData> {
 public:
  CItemBaseDataList();
  const SItemBaseData* GetItemBaseByID(int32_t itemId) const;
  // Returns the skill books of a quality. Other items are left out.
  std::vector<const SItemBaseData*> GetItemBaseDataByQuality(int32_t quality) const;
};

// A merge, which turns several equal gems into one of the next level.
struct SGemMerge {
  int32_t gem;     // item id
  int32_t result;  // item id

  // n merges cost n * costFactor * costFactor * 10000 silver.
  int32_t costFactor;

  int32_t unused1;
  const char* text;  // description, not shown
  std::array<int32_t, 2> unused3;
};

// The merges, from Gem.txt.
class CBaoshiHechengBaseData : public Table<SGemMerge> {
 public:
  CBaoshiHechengBaseData();
  const SGemMerge* GetBaoshiHechengBase(int32_t gem) const;
};

// --- Equipment ---

// A kind of equipment.
struct SEquipBaseData {
  // A property that the piece gives to its wearer.
  struct Property {
    uint8_t kind;  // a Data::EHeroProperty
    int32_t value;

    static Columns<Property> columns() { return {&Property::kind, &Property::value}; }
  };

  int32_t id;
  char name[25];
  int32_t icon;
  const char* description;
  int32_t type;  // 1 to 10, a slot of the hero
  int32_t quality;

  // Who can wear the piece. A hero can do so from ten levels below `levelLimit`. The test servers also give the pieces
  // for any character class to monsters.
  int32_t levelLimit;
  int32_t raceLimit;  // character class, 4 for any
  int32_t exclusive;  // from 100: for one hero

  int32_t sellPrice;   // silver
  int32_t smeltId;     // id in CSmeltingBaseData
  int32_t forgePrice;  // smelting points

  std::array<Property, 2> baseProperties;

  // Enhancement, reforging and rank-up.
  int32_t maxEnhanceLevel;
  int32_t enhanceItem;   // id of the material
  int32_t scoreGrowth;   // percent per level of enhancement
  int32_t reforgePrice;  // silver
  int32_t nextRank;      // equipment id, or 0

  // Gem holes.
  int32_t maxGems;
  int32_t firstHolePrice;             // silver
  std::array<int32_t, 3> punchItems;  // ids of items that open the others

  std::array<int32_t, 2> divine;  // ids in CArtifactBasedata, or 0
  int32_t star;                   // from 1: shows a further star
  int32_t suit;                   // id of the equipment set

  // Stamina, energy and lowest damage, which affinities increase. Growth is per level of enhancement.
  std::array<SBaseProperty, 3> growing;

  int32_t unused10;
  std::array<int32_t, 2> unused18;

  // Returns the element of `growing` for a Data::EHeroProperty, or null if that property is none of the three.
  const SBaseProperty* property(size_t kind) const;
};

// The equipment, from EquipBaseData.txt.
class CEquipBaseDataList : public Table<SEquipBaseData> {
 public:
  CEquipBaseDataList();
  const SEquipBaseData* GetEquipBaseByID(int32_t equipId) const;
};

// The highest values of the extra properties that equipment of a quality can have.
struct SEquipExtPropBaseData {
  // The highest value of one property.
  struct Limit {
    int32_t property;  // as in Data::EHeroProperty
    int32_t value;

    static Columns<Limit> columns() { return {&Limit::property, &Limit::value}; }
  };

  int32_t quality;
  std::array<Limit, 8> limits;
};

// The limits of extra properties, from EquipExtPropList.dat.
class CEquipExtPropBaseDataList : public Table<SEquipExtPropBaseData> {
 public:
  CEquipExtPropBaseDataList();
  const SEquipExtPropBaseData* GetEquipExtPropBaseByID(int32_t quality) const;
};

// The numbers behind reforging. Nothing uses them, and their meaning is not known.
struct SEquipXilianBaseData {
  int32_t value0;
  int32_t id;
  std::array<int32_t, 7> values2;
};

// The numbers behind reforging, from EquipPure.dat.
class CEquipXilianBaseData : public Table<SEquipXilianBaseData> {
 public:
  CEquipXilianBaseData();
  // Returns the row with the lowest id.
  const SEquipXilianBaseData* GetEquipXilianBase() const;
};

// The materials for a rank-up, which turns a piece of equipment into the next better one.
struct SEquipJinjieBaseData {
  // A material. There is none if the count is 0.
  struct Material {
    int32_t item;  // item id
    int32_t count;
    int32_t unused;

    static Columns<Material> columns() { return {&Material::item, &Material::count, &Material::unused}; }
  };

  int32_t id;
  int32_t equip;  // equipment id
  std::array<Material, 5> materials;
};

// The rank-ups, from EquipEvolution.dat.
class CEquipJinjieBaseData : public Table<SEquipJinjieBaseData> {
 public:
  CEquipJinjieBaseData();
  const SEquipJinjieBaseData* GetEquipJinjieBase(int32_t equip) const;
};

}  // namespace Halvorn
