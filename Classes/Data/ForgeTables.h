#pragma once

#include <array>
#include <cstdint>
#include <map>

#include "Classes/Data/Table.h"

// Tables for improving equipment: divine attributes, smelting and forging, best enhancements, special gems and
// equipment sets. The mount is here, too. The equipment itself is in ItemTables.h.
//
// Fields such as `unused3` store columns that nothing uses.
namespace Halvorn {

// --- Divine attributes ---

// A stage of a divine attribute. Divine attributes are special properties that some pieces of equipment have. These are
// the *divine pieces*. The player raises the stage of a divine piece by feeding other divine pieces to it.
struct _SArtifactBasedata {
  int32_t id;
  char name[24];
  const char* text;  // describes the effect
  int32_t level;     // number of the stage, from 1

  // The increase of the wearer's property. `property` is a Data::EHeroProperty. Only PROPERTY_CRITICAL_DAMAGE has
  // another number here, 36.
  int32_t property;
  int32_t value;  // hundredths of a percent

  // The stage has its effect only if all pieces of the lead hero have this enhancement level. Otherwise, the stage
  // `previous` has its effect instead.
  int32_t requiredLevel;
  int32_t previous;  // id of a stage

  int32_t next;             // id of a stage, or 0
  int32_t experience;       // experience needed for the stage `next`
  int32_t totalExperience;  // experience of a piece that reaches the stage
  int32_t unused10;
};

// The stages of divine attributes, from ArtifactBasedata.txt.
class CArtifactBasedata : public Table<_SArtifactBasedata> {
 public:
  CArtifactBasedata();
  const _SArtifactBasedata* GetSArtifactBasedataByID(int32_t artifactId) const;
};

// --- Smelting and forging ---

// Reward for smelting a piece of equipment. SEquipBaseData::smeltId is the id of the piece's row.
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

// The divine pieces that players of one character class can forge from the player level `level` on, until they reach
// the level of the next row.
struct _SpecialbuildBaseData {
  // A piece that the forge offers. The player pays smelting points, and must own a number of forge points, which he
  // keeps. Entries with the equipment id 0 or less are empty.
  struct Offer {
    int32_t equip;        // equipment id
    int32_t forgePoints;  // required forge points
    int32_t price;        // smelting points

    static Columns<Offer> columns() { return {&Offer::equip, &Offer::forgePoints, &Offer::price}; }
  };

  int32_t id;
  int32_t race;  // character class
  int32_t level;
  std::array<Offer, 20> offers;
};

// The offers of the forge for divine pieces, from SpecialbuildBaseData.txt.
class CSpecialbuildBaseData : public Table<_SpecialbuildBaseData> {
 public:
  CSpecialbuildBaseData();

  // Returns the offers for a player. Returns null if his level is below the first row of his character class, or above
  // all levels in the table.
  const _SpecialbuildBaseData* GetData(int32_t race, int32_t level) const;
};

// --- Best enhancement ---

// The best enhancement of one property, for one kind of equipment. A best enhancement is a further bonus for a strongly
// enhanced piece. It has several grades, and a piece can't return to a lower grade.
struct SEquipBestQhBaseData {
  // A grade: its effect and its price.
  struct Grade {
    int32_t value;  // increase of the property
    int32_t essence;
    int32_t silver;

    static Columns<Grade> columns() { return {&Grade::value, &Grade::essence, &Grade::silver}; }
  };

  int32_t id;
  int32_t kind;      // kind of equipment, 1 to 10
  int32_t property;  // a Data::EHeroProperty
  std::array<Grade, 5> grades;
  std::array<int32_t, 2> unused3;
  const char* unused20;
};

// The best enhancements, from UtmostStrengthen.txt.
class CEquipBestQhBaseData : public Table<SEquipBestQhBaseData> {
 public:
  using RowsByProperty = std::map<int32_t, const SEquipBestQhBaseData*>;

  CEquipBestQhBaseData();
  // Returns the best enhancements for a kind of equipment, or null if the kind isn't 1 to 10.
  const RowsByProperty* GetEquipBestQhBase(int32_t kind) const;

 private:
  void onLoaded(bool isComplete) override;

  std::map<int32_t, RowsByProperty> rowsByKind_;
};

// --- Gems and equipment sets ---

// A gem that the player can turn into one of four special gems.
struct _SGemUpData {
  int32_t id;
  int32_t gem;                     // item id
  std::array<int32_t, 4> targets;  // item ids of special gems

  // Price of the special gem.
  int32_t material;  // item id
  int32_t materialCount;
  int32_t price;  // silver

  int32_t unused6;
  std::array<int32_t, 2> unused9;
};

// The gems that can become special gems, from gemUpData.txt.
class CGemUpData : public Table<_SGemUpData> {
 public:
  CGemUpData();
  const _SGemUpData* GetSGemUpData(int32_t gem) const;
};

// An equipment set: pieces that increase their wearer's properties if he wears several of them.
struct _SEquipSuitData {
  // An increase of a property, for a hero who wears at least `pieces` pieces of the set. If `pieces` is 0, the entry is
  // empty.
  struct Bonus {
    int32_t pieces;
    int32_t property;  // a Data::EHeroProperty
    int32_t value;

    static Columns<Bonus> columns();
  };

  int32_t id;
  const char* name;
  std::array<int32_t, 12> members;  // equipment ids
  std::array<Bonus, 3> bonuses;

  // `id` as a signed byte. The table finds a set by this key, so it finds only sets with ids up to 127.
  int8_t key;
};

// The equipment sets, from EquipmentSuit.txt.
class CEquipSuitData : public Table<_SEquipSuitData> {
 public:
  CEquipSuitData();
  // Finds only sets with ids up to 127, see _SEquipSuitData::key.
  const _SEquipSuitData* GetEquipSuitData(int32_t suitId) const;
};

// --- Mount ---

// A level of the lead hero's mount.
struct _SRideBaseData {
  int32_t level;

  // Requirements for this level.
  int32_t playerLevel;
  int32_t vipLevel;
  int32_t price;  // ingots

  // Increases of the lead hero's properties, indexed by Data::EHeroProperty.
  std::array<int32_t, 18> bonuses;
};

// The levels of the mount, from RideBaseData.txt.
class CRideBaseData : public Table<_SRideBaseData> {
 public:
  CRideBaseData();
  const _SRideBaseData* GetSRideBaseData(int32_t level) const;
};

}  // namespace Halvorn
