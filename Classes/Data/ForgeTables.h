#pragma once

#include <array>
#include <cstdint>
#include <map>

#include "Classes/Data/Table.h"

// Tables for improving equipment: divine attributes, smelting and forging, best enhancements, special gems and
// equipment sets. The mount is here, too. The equipment itself is in ItemTables.h.
//
// Nothing uses the fields named `unused`. Their numbers are those of their first columns.
namespace Halvorn {

// A stage of a divine attribute. A divine attribute is a special property of a piece of equipment. The player raises
// its stage by feeding other divine pieces to the piece.
struct _SArtifactBasedata {
  int32_t id;
  char name[24];
  const char* text;  // describes the effect

  int32_t level;  // number of the stage

  // The effect on the wearer. The property is a Data::EHeroProperty, except that 36 stands for PROPERTY_CRITICAL_FORCE.
  int32_t property;
  int32_t value;  // hundredths of a percent

  // Level to which all pieces of the lead hero must be enhanced. Below that level, the stage `previous` is in force.
  int32_t requiredLevel;
  int32_t previous;  // stage id

  int32_t next;             // stage id, or 0
  int32_t experience;       // needed for `next`
  int32_t totalExperience;  // needed for this stage
  int32_t unused10;
};

// The stages of divine attributes, from ArtifactBasedata.txt.
class CArtifactBasedata : public Table<_SArtifactBasedata> {
 public:
  CArtifactBasedata();
  const _SArtifactBasedata* GetSArtifactBasedataByID(int32_t artifactId) const;
};

// --- Smelting and forging ---

// What the player gets for smelting a piece of equipment. Each piece names one of these rows.
struct _SSmeltingBaseData {
  int32_t id;
  int32_t points;  // smelting points
};

// The results of smelting, from SmeltingBaseData.txt.
class CSmeltingBaseData : public Table<_SSmeltingBaseData> {
 public:
  CSmeltingBaseData();
  const _SSmeltingBaseData* GetSSmeltingBaseDataByID(int32_t smeltId) const;
};

// The divine pieces that players of one character class can forge from a certain level.
struct _SpecialbuildBaseData {
  // A piece that the forge offers. There is none if the piece's id is 0 or less.
  struct Offer {
    int32_t equip;        // equipment id
    int32_t forgePoints;  // required, but not spent
    int32_t price;        // smelting points

    static Columns<Offer> columns() { return {&Offer::equip, &Offer::forgePoints, &Offer::price}; }
  };

  int32_t id;
  int32_t race;   // character class
  int32_t level;  // player's lowest level
  std::array<Offer, 20> offers;
};

// The offers of the forge for divine pieces, from SpecialbuildBaseData.txt.
class CSpecialbuildBaseData : public Table<_SpecialbuildBaseData> {
 public:
  CSpecialbuildBaseData();

  // Returns the offers for a player: the row of the character class with the highest level that the player has reached.
  // Returns null if the player's level is below the first row of the class, or above the highest level in the table.
  const _SpecialbuildBaseData* GetData(int32_t race, int32_t level) const;
};

// --- Best enhancement: a further bonus for strongly enhanced pieces ---

// The best enhancements that increase a certain property of a certain kind of equipment.
struct SEquipBestQhBaseData {
  // A grade of the enhancement, with its effect and its price.
  struct Option {
    int32_t value;  // increase of the property
    int32_t essence;
    int32_t silver;

    static Columns<Option> columns() { return {&Option::value, &Option::essence, &Option::silver}; }
  };

  int32_t id;
  int32_t kind;      // kind of equipment, 1 to 10
  int32_t property;  // as in Data::EHeroProperty
  std::array<int32_t, 2> unused3;
  std::array<Option, 5> options;  // by grade
  const char* text;               // not shown
};

// The best enhancements, from UtmostStrengthen.txt.
class CEquipBestQhBaseData : public Table<SEquipBestQhBaseData> {
 public:
  using Levels = std::map<int32_t, const SEquipBestQhBaseData*>;  // rows by property

  CEquipBestQhBaseData();
  // Returns the best enhancements for a kind of equipment, or null if there is no such kind.
  const Levels* GetEquipBestQhBase(int32_t kind) const;

 private:
  void loaded(bool whole) override;

  std::map<int32_t, Levels> rowsByKind_;
};

// --- Gems and equipment sets ---

// A gem that the player can turn into one of four special gems.
struct _SGemUpData {
  int32_t id;
  int32_t gem;                     // item id
  std::array<int32_t, 4> targets;  // item ids of special gems
  int32_t unused6;

  // The price.
  int32_t material;  // item id
  int32_t materialCount;
  int32_t price;  // silver

  std::array<int32_t, 2> unused9;
};

// The gems that can become special ones, from gemUpData.txt.
class CGemUpData : public Table<_SGemUpData> {
 public:
  CGemUpData();
  const _SGemUpData* GetSGemUpData(int32_t gem) const;
};

// An equipment set: pieces that increase their wearer's properties if he wears several of them.
struct _SEquipSuitData {
  // An increase of a property. There is none if the number of pieces is 0.
  struct Bonus {
    int32_t pieces;    // worn pieces required
    int32_t property;  // as in Data::EHeroProperty
    int32_t value;

    static Columns<Bonus> columns();
  };

  int32_t id;
  const char* name;
  std::array<int32_t, 12> members;  // equipment ids
  std::array<Bonus, 3> bonuses;

  int8_t key;  // lowest byte of `id`
};

// The equipment sets, from EquipmentSuit.txt. Only ids up to 127 work, because `key` is a signed byte.
class CEquipSuitData : public Table<_SEquipSuitData> {
 public:
  CEquipSuitData();
  const _SEquipSuitData* GetEquipSuitData(int32_t suitId) const;
};

// --- Mount ---

// A level of the lead hero's mount.
struct _SRideBaseData {
  int32_t level;

  // What the player needs to reach the level.
  int32_t playerLevel;
  int32_t vipLevel;
  int32_t price;  // ingots

  // Increase of the lead hero's properties, by Data::EHeroProperty.
  std::array<int32_t, 18> bonuses;
};

// The levels of the mount, from RideBaseData.txt.
class CRideBaseData : public Table<_SRideBaseData> {
 public:
  CRideBaseData();
  const _SRideBaseData* GetSRideBaseData(int32_t level) const;
};

}  // namespace Halvorn
