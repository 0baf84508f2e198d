#pragma once

#include <array>
#include <cstdint>
#include <map>

#include "Classes/Data/Table.h"

// What the equipment screens need beyond the templates: artifacts, smelting, forging, utmost strengthening, gem
// upgrades, suits; and the mount.
namespace Halvorn {

struct _SArtifactBasedata {
  int32_t id;
  char name[24];
  const char* text;
  int32_t level;
  int32_t property;
  int32_t value;  // in hundredths
  int32_t requiredLevel;
  int32_t next;        // artifact id of the next stage; 0 or less at the top
  int32_t experience;  // to the next stage
  int32_t value10;
  int32_t totalExperience;  // up to this stage
  int32_t previous;         // artifact id of the stage below
};

class CArtifactBasedata : public Table<_SArtifactBasedata> {
 public:
  CArtifactBasedata();
  const _SArtifactBasedata* GetSArtifactBasedataByID(int32_t artifactId) const;
};

struct _SSmeltingBaseData {
  int32_t id;
  int32_t points;
};

class CSmeltingBaseData : public Table<_SSmeltingBaseData> {
 public:
  CSmeltingBaseData();
  const _SSmeltingBaseData* GetSSmeltingBaseDataByID(int32_t smeltId) const;
};

struct _SpecialbuildBaseData {
  struct Offer {
    int32_t equip;        // 0 or less: not shown
    int32_t forgePoints;  // required
    int32_t price;        // smelting points

    static Columns<Offer> columns() { return {&Offer::equip, &Offer::forgePoints, &Offer::price}; }
  };
  int32_t id;
  int32_t race;
  int32_t level;  // of the player, from which the row counts
  std::array<Offer, 20> offers;
};

class CSpecialbuildBaseData : public Table<_SpecialbuildBaseData> {
 public:
  CSpecialbuildBaseData();

  // The row of the race with the highest level that is not above the player's; none below the first level of the race
  // and above the highest level of the table.
  const _SpecialbuildBaseData* GetData(int32_t race, int32_t level) const;
};

struct SEquipBestQhBaseData {
  struct Option {
    int32_t value;
    int32_t essence;
    int32_t silver;

    static Columns<Option> columns() { return {&Option::value, &Option::essence, &Option::silver}; }
  };
  int32_t id;
  int32_t kind;  // of equipment, 1 to 10
  int32_t property;
  std::array<int32_t, 2> values3;
  std::array<Option, 5> options;
  const char* text;
};

class CEquipBestQhBaseData : public Table<SEquipBestQhBaseData> {
 public:
  using Levels = std::map<int32_t, const SEquipBestQhBaseData*>;

  CEquipBestQhBaseData();
  const Levels* GetEquipBestQhBase(int32_t kind) const;

 private:
  void loaded(bool whole) override;
  std::map<int32_t, Levels> kinds_;
};

struct _SGemUpData {
  int32_t id;
  int32_t gem;
  std::array<int32_t, 4> targets;  // items
  int32_t value6;
  int32_t material;
  int32_t materialCount;
  std::array<int32_t, 2> values9;
  int32_t price;  // silver
};

class CGemUpData : public Table<_SGemUpData> {
 public:
  CGemUpData();
  const _SGemUpData* GetSGemUpData(int32_t gem) const;
};

struct _SEquipSuitData {
  struct Bonus {
    int32_t pieces;  // that activate it
    int32_t property;
    int32_t value;

    static Columns<Bonus> columns();
  };
  int32_t id;
  const char* name;
  std::array<int32_t, 12> members;
  std::array<Bonus, 3> bonuses;

  int8_t key;  // the low byte of the id
};

class CEquipSuitData : public Table<_SEquipSuitData> {
 public:
  CEquipSuitData();
  const _SEquipSuitData* GetEquipSuitData(int32_t suitId) const;
};

struct _SRideBaseData {
  int32_t level;
  int32_t playerLevel;  // required
  int32_t vipLevel;     // required
  int32_t price;        // ingots
  std::array<int32_t, 18> bonuses;
};

class CRideBaseData : public Table<_SRideBaseData> {
 public:
  CRideBaseData();
  const _SRideBaseData* GetSRideBaseData(int32_t level) const;
};

}  // namespace Halvorn
