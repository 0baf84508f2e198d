#pragma once

#include <array>
#include <cstdint>

#include "Classes/Data/Table.h"

// Heroes, and the ways in which they become stronger.
namespace Halvorn {

// Value of a battle property, in hundredths.
struct SBaseProperty {
  int64_t base;    // at level 1
  int32_t growth;  // with each further level

  static Columns<SBaseProperty> columns() { return {&SBaseProperty::base, &SBaseProperty::growth}; }
};

// --- Heroes ---

// Description of a hero. All heroes of the same kind share it.
struct SHeroBaseData {
  int32_t id;
  const char* name;
  int32_t quality;
  const char* description;
  int32_t sellPrice;
  int32_t icon;         // number of the hero's pictures
  int32_t namePicture;  // unused
  int32_t race;         // character class
  int32_t levelUpLimit;
  int32_t openLevel;                         // required player level
  int32_t attackType;                        // 1 outer force, 2 inner force
  std::array<SBaseProperty, 23> properties;  // only the first seven have columns

  // The hero in a battle.
  int32_t attackOffsetX, attackOffsetY;  // distance from the target after a leap
  int32_t distanceAttackType;            // 0: attacks without leaping
  float height;                          // of the figure, in points

  int32_t vipLevel;  // required VIP level of the player
  int32_t listId;    // unused

  int32_t evolutionLimit;  // highest number of evolutions
  int32_t aptitude;        // highest spirit level before evolutions
  int32_t maturePerLevel;  // potential gained with each level
  int32_t skill;           // id of the innate skill

  // Experience that the hero gives to another one in a power transfer, in addition to his own.
  int32_t transferExperience;

  // A breakthrough turns the hero into another one, for stones, copies of the hero and silver.
  int32_t breakThroughHero;  // id of that hero, or 0
  int32_t highestQuality;    // reached by the last breakthrough
  int32_t breakThroughStones, breakThroughCopies;
  int32_t breakThroughPrice;

  // --- Nobody calls these yet; they are kept for code that builds on the client

  int32_t getBasePropValueByIndex(int index) const;  // whole number; 3 to 22
  int32_t GetBaseBattleValue() const;                // combat power at level 1
};

// The lead hero's three character classes, and what each becomes by breakthroughs, have the ids from 1 to this one. All
// higher ids are partners.
constexpr int32_t kLastLeadHero = 9;

class CHeroBaseDataList : public Table<SHeroBaseData> {
 public:
  CHeroBaseDataList();
  const SHeroBaseData* GetHeroBaseByID(int32_t heroId) const;

  // Returns the number of partners that a player can have. A partner and what he becomes by breakthroughs count as one.
  int8_t partnerCount() const { return partnerCount_; }

 private:
  void loaded(bool whole) override;

  int8_t partnerCount_ = 0;
};

// --- Levels ---

// Level of a hero.
struct _t_SHeroExpInfo {
  int32_t level;
  int32_t experience;  // needed for the next level
};

class CHeroExpIntervalData : public Table<_t_SHeroExpInfo> {
 public:
  CHeroExpIntervalData();
  const _t_SHeroExpInfo* getHeroExpInfo(int32_t level) const;
};

// Level of the *primordial spirit*, a second level of each hero. The player feeds it with items.
struct SHeroAptitudeInfo {
  int32_t grade;  // spirit level, from 0
  int32_t item;   // id of the food
  int32_t itemCount;
  int32_t steps;  // experience needed for the next level
};

class CHeroAptitude : public Table<SHeroAptitudeInfo> {
 public:
  CHeroAptitude();
  const SHeroAptitudeInfo* getHeroAptitudeInfo(int32_t grade) const;
};

// Bonuses of a hero for his primordial spirit: points of strength, agility, intelligence and stamina, in hundredths.
struct SHeroAptitudeDetailInfo {
  struct Grade {
    std::array<int32_t, 4> perStep;    // for each point of experience
    std::array<int32_t, 4> onPassing;  // once the spirit has passed the level

    static Columns<Grade> columns() { return {&Grade::perStep, &Grade::onPassing}; }
  };
  int32_t heroId;
  std::array<Grade, 10> grades;  // by spirit level
};

class CHeroAptitudeDetail : public Table<SHeroAptitudeDetailInfo> {
 public:
  CHeroAptitudeDetail();
  const SHeroAptitudeDetailInfo* getHeroAptitudeDetailInfo(int32_t heroId) const;
};

// --- Aptitude training ---

// *Aptitude training* spends a hero's potential on critical hits and toughness. A number of trainings a day is free.
// The others cost ingots.

// Price of a training in potential.
struct SHeroMatureInterval {
  int32_t type;  // 1 paid training, 2 free training
  int32_t value1;
  int32_t potential;  // spent by one training
};

class CHeroMatureInterval : public Table<SHeroMatureInterval> {
 public:
  CHeroMatureInterval();
  const SHeroMatureInterval* GetHeroMatureIntervalByType(int32_t type) const;
};

// Number of trainings a day, and their price in ingots. The table has one row.
struct SMatureCostInfo {
  struct Band {
    int32_t from, to;
    int32_t price;

    static Columns<Band> columns() { return {&Band::from, &Band::to, &Band::price}; }
  };

  // The first element is different from the others: `from` is the number of free trainings a day, and `to` the number
  // of paid ones. Each further element has the price of the day's paid trainings with the numbers `from` to `to`.
  std::array<Band, 5> bands;
};

class CMatureCostInfo : public Table<SMatureCostInfo> {
 public:
  CMatureCostInfo();
};

// Paid trainings a day that a VIP level adds.
struct SHeroMatureVipInfo {
  int32_t vipLevel;
  int32_t extraTrainings;
};

class CHeroMatureVipInfo : public Table<SHeroMatureVipInfo> {
 public:
  CHeroMatureVipInfo();
  const SHeroMatureVipInfo* GetHeroMatureIntervalByLevel(int32_t vipLevel) const;
};

// --- Evolution, breakthrough and power transfer ---

// The *evolutions* of a hero. Each one costs items and makes him stronger.
struct SHeroJinHuaInfo {
  struct Material {
    int32_t item;   // id, or 0
    int32_t count;  // needed
    int32_t price;  // ingots for each missing one

    static Columns<Material> columns() { return {&Material::item, &Material::count, &Material::price}; }
  };
  struct Step {
    std::array<Material, 5> materials;
    int32_t aptitude;  // highest spirit level afterwards
    int32_t mature;    // potential gained

    static Columns<Step> columns() { return {&Step::materials, &Step::aptitude, &Step::mature}; }
  };
  int32_t heroId;
  std::array<Step, 10> steps;
};

class CHeroEvolutionData : public Table<SHeroJinHuaInfo> {
 public:
  CHeroEvolutionData();
  const SHeroJinHuaInfo* getHeroEvolutionInfo(int32_t heroId) const;
};

// Breakthrough of two heroes to a new one. Nobody reads this table yet: breakthroughs follow SHeroBaseData.
struct SHeroTuPoInfo {
  int32_t firstHero, secondHero;  // ids
  int32_t value2;
  int32_t result;                // id of the new hero
  std::array<int32_t, 3> costs;  // id of an item, its count, silver

  int32_t key;  // of the two heroes, see CHeroTuPoData
};

class CHeroTuPoData : public Table<SHeroTuPoInfo> {
 public:
  CHeroTuPoData();
  static constexpr uint32_t key(uint32_t firstHero, uint32_t secondHero) { return firstHero << 16 | secondHero; }
  const SHeroTuPoInfo* getHeroTuPoInfo(uint32_t key) const;
};

// Power transfer: one hero gives his experience to another one. Nobody reads this table yet.
struct SHeroCGInfo {
  int32_t id;  // of the hero
  std::array<int32_t, 3> values1;
};

class CHeroCGData : public Table<SHeroCGInfo> {
 public:
  CHeroCGData();
  const SHeroCGInfo* getHeroCGInfo(int32_t id) const;
};

// --- Realm stars ---

// Realm of a lineup slot: ten stars that the player can buy. Each star gives all heroes of the lineup a bonus.
struct SJinjieBitData {
  struct Bonus {
    int32_t property;  // number of the battle property
    int32_t value;     // hundredths

    static Columns<Bonus> columns() { return {&Bonus::property, &Bonus::value}; }
  };
  struct Star {
    const char* name;
    const char* description;
    int32_t cost;
    std::array<Bonus, 5> bonuses;
    std::array<int32_t, 48> properties;  // bonus for each battle property, as a whole number

    static Columns<Star> columns() { return {&Star::name, &Star::description, &Star::cost, &Star::bonuses}; }
  };
  int32_t id;
  int32_t playerLevel;  // required
  std::array<Star, 10> stars;
};

// Table of six realms. The game loads only its binary file, which this class ignores. So all values are 0: the server
// adds the bonuses to the properties that it sends.
class CHeroJinjieData : public Table<SJinjieBitData> {
 public:
  CHeroJinjieData();
  int LoadFromFileBin(const std::string& path) override;
  const SJinjieBitData* GetSJinjieBitDataByID(int32_t index) const;
};

// --- Affinity ---

// The *affinities* of a hero: bonuses for wearing certain pieces of equipment.
struct SHeroEquipInfo {
  struct Combination {
    std::array<int32_t, 5> equipment;  // ids of the pieces, each of which gives the bonus
    int32_t property;                  // number of the battle property
    int32_t bonus;                     // percent of the piece's own value
    const char* text;

    static Columns<Combination> columns() {
      return {&Combination::equipment, &Combination::property, &Combination::bonus, &Combination::text};
    }
  };
  int32_t heroId;
  std::array<Combination, 4> combinations;
};

class CHeroEquipInfoData : public Table<SHeroEquipInfo> {
 public:
  CHeroEquipInfoData();
  const SHeroEquipInfo* getHeroEquipInfo(int32_t heroId) const;
};

}  // namespace Halvorn
