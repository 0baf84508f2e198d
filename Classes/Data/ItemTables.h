#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "Classes/Data/HeroTables.h"
#include "Classes/Data/Table.h"

// Tables of items, gems and equipment.
//
// Fields such as `unused3` store columns that nothing uses.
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
  const char* secondText;  // where the player gets the item

  // Character class for which a skill book is made: 1 to 3, or another number for any class.
  int32_t race;

  int32_t sellPrice;   // silver
  int32_t forgePrice;  // smelting points

  // Display of the item in the bag.
  int32_t giftPackageTag;  // 1 for a gift package, listed last
  int32_t pileLimit;       // highest number that the bag shows

  // The use of the item.
  int32_t useFlag;      // 0 if the item can't be used
  int32_t countPerUse;  // items that one use takes
  int32_t needItem;     // id of a chest's key, or 0
  int32_t contentId;    // id of the contained item or taught skill
  int32_t gainPerItem;  // gained stamina or spirit experience

  // Only for gems.
  int32_t gemStateId;  // id of the state that the gem causes
  int32_t gemLevel;    // level of the gem, from 1
  int32_t gemFamily;   // the same for all levels of a gem
  int32_t mergeCount;  // gems that one merge takes

  // Fields that nothing uses.
  int32_t levelLimit;  // required player level
  int32_t buyLimit;    // items per purchase
  int32_t enterLayer;  // screen that uses the item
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
  // Returns the skill books of a quality, but no other items.
  std::vector<const SItemBaseData*> GetItemBaseDataByQuality(int32_t quality) const;
};

// A merge turns several equal gems into one gem of the next level. SItemBaseData::mergeCount is the number of gems that
// one merge takes.
struct SGemMerge {
  int32_t gem;     // item id
  int32_t result;  // item id

  // n merges cost n * costFactor * costFactor * 10000 silver.
  int32_t costFactor;

  const char* description;  // unused
  int32_t unused1;
  std::array<int32_t, 2> unused3;
};

// The merges of gems, from Gem.txt.
class CBaoshiHechengBaseData : public Table<SGemMerge> {
 public:
  CBaoshiHechengBaseData();
  const SGemMerge* GetBaoshiHechengBase(int32_t gem) const;
};

// --- Equipment ---

// A kind of equipment.
struct SEquipBaseData {
  // An increase of the wearer's property.
  struct Property {
    uint8_t kind;  // a Data::EHeroProperty
    int32_t value;

    static Columns<Property> columns() { return {&Property::kind, &Property::value}; }
  };

  int32_t id;
  char name[25];
  int32_t icon;
  const char* description;
  int32_t type;  // slot of the hero, 1 to 10
  int32_t quality;

  // Level of the piece. A hero can wear the piece if he is at most ten levels below it.
  int32_t levelLimit;

  // Other requirements for wearing the piece. Monsters wear pieces, too, but only those for any character class.
  int32_t raceLimit;  // character class, 4 for any
  int32_t exclusive;  // 100 or more if only one hero can wear it

  int32_t sellPrice;   // silver
  int32_t smeltId;     // id in CSmeltingBaseData
  int32_t forgePrice;  // smelting points

  std::array<Property, 2> baseProperties;

  // Enhancement, reforging and rank-up.
  int32_t maxEnhanceLevel;
  int32_t enhanceItem;   // item id of the material
  int32_t scoreGrowth;   // percent per enhancement level
  int32_t reforgePrice;  // silver
  int32_t nextRank;      // id of the next better piece, or 0

  // Holes for gems. The player opens the first one with silver, and each of the others with an item.
  int32_t maxGems;
  int32_t firstHolePrice;             // silver
  std::array<int32_t, 3> punchItems;  // item ids

  // The piece shows a star for each divine attribute, and another star if `star` is above 0.
  std::array<int32_t, 2> divine;  // ids in CArtifactBasedata, or 0
  int32_t star;

  int32_t suit;  // id of the equipment set, or 0

  // Stamina, energy and lowest damage of the piece, and their growth per enhancement level. A hero with an affinity for
  // the piece gets a percentage of one of them as a bonus.
  std::array<SBaseProperty, 3> growing;

  int32_t unused10;
  std::array<int32_t, 2> unused18;

  // Returns the element of `growing` for a Data::EHeroProperty, or null if `growing` doesn't have that property.
  const SBaseProperty* property(size_t kind) const;
};

// The equipment, from EquipBaseData.txt.
class CEquipBaseDataList : public Table<SEquipBaseData> {
 public:
  CEquipBaseDataList();
  const SEquipBaseData* GetEquipBaseByID(int32_t equipId) const;
};

// The highest values that extra properties can have on equipment of one quality.
struct SEquipExtPropBaseData {
  // The highest value of one property.
  struct Limit {
    int32_t property;  // a Data::EHeroProperty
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

// Numbers for reforging. Nothing uses them, and their meaning is unknown.
struct SEquipXilianBaseData {
  int32_t unused0;
  int32_t id;
  std::array<int32_t, 7> unused2;
};

// The numbers for reforging, from EquipPure.dat.
class CEquipXilianBaseData : public Table<SEquipXilianBaseData> {
 public:
  CEquipXilianBaseData();
  // Returns the row with the lowest id, or null if the table is empty.
  const SEquipXilianBaseData* GetEquipXilianBase() const;
};

// The materials for a rank-up. A rank-up turns a piece of equipment into the next better one.
struct SEquipJinjieBaseData {
  // A material. Entries with the count 0 are empty.
  struct Material {
    int32_t item;  // item id
    int32_t count;
    int32_t unused;

    static Columns<Material> columns() { return {&Material::item, &Material::count, &Material::unused}; }
  };

  int32_t id;
  int32_t equip;  // equipment id before the rank-up
  std::array<Material, 5> materials;
};

// The rank-ups, from EquipEvolution.dat.
class CEquipJinjieBaseData : public Table<SEquipJinjieBaseData> {
 public:
  CEquipJinjieBaseData();
  const SEquipJinjieBaseData* GetEquipJinjieBase(int32_t equip) const;
};

}  // namespace Halvorn
