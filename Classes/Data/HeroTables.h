#pragma once

#include <array>
#include <cstdint>

#include "Classes/Data/Table.h"

// Tables of the heroes, and of the ways in which they become stronger.
//
// Fields such as `unused3` store columns that nothing uses.
namespace Halvorn {

// A battle property of a hero or a piece of equipment, such as strength or life, in hundredths.
struct SBaseProperty {
  int64_t base;    // value at the lowest level
  int32_t growth;  // increase per level or enhancement

  static Columns<SBaseProperty> columns() { return {&SBaseProperty::base, &SBaseProperty::growth}; }
};

// --- Heroes ---

// A kind of hero.
struct SHeroBaseData {
  int32_t id;
  const char* name;
  int32_t quality;
  const char* description;
  int32_t sellPrice;
  int32_t icon;          // number in the names of the hero's pictures
  int32_t namePicture;   // unused
  int32_t race;          // character class
  int32_t levelUpLimit;  // highest level
  int32_t attackType;    // 1 outer force, 2 inner force
  int32_t skill;         // id of the innate skill
  int32_t listId;        // unused

  // Values indexed by Data::EHeroProperty. The file has only the first seven of them.
  std::array<SBaseProperty, 23> properties;

  // Requirements for unlocking the hero.
  int32_t openLevel;  // player level
  int32_t vipLevel;

  // Appearance of the hero in a battle.
  int32_t distanceAttackType;            // 0 if the hero attacks without leaping
  int32_t attackOffsetX, attackOffsetY;  // distance to the target after a leap
  float height;                          // points, before the figure is scaled

  int32_t evolutionLimit;     // highest number of evolutions
  int32_t spiritLimit;        // highest spirit level before evolutions
  int32_t potentialPerLevel;  // points for aptitude training

  // Experience that another hero gets in a power transfer, in addition to this hero's own experience.
  int32_t transferExperience;

  // A breakthrough turns the hero into another one.
  int32_t breakThroughHero;  // id of the resulting hero, or 0
  int32_t highestQuality;    // quality after the last breakthrough

  // The price of the breakthrough.
  int32_t breakThroughStones;
  int32_t breakThroughCopies;  // needed duplicates of the hero
  int32_t breakThroughPrice;   // silver

  // --- Nobody calls these yet; they are kept for code that builds on the client

  // Returns the value of a battle property at level 1, as a whole number. `index` is a Data::EHeroProperty. Reports an
  // error if it isn't 3 to 22.
  int32_t getBasePropValueByIndex(int index) const;

  // Returns the combat power at level 1.
  int32_t GetBaseBattleValue() const;
};

// Highest id of a lead hero. The lead heroes are one for each character class, and the heroes that these become by
// breakthroughs. All heroes with higher ids are partners.
constexpr int32_t kLastLeadHero = 9;

// The heroes, from HeroBaseData.txt.
class CHeroBaseDataList : public Table<SHeroBaseData> {
 public:
  CHeroBaseDataList();
  const SHeroBaseData* GetHeroBaseByID(int32_t heroId) const;

  // Returns the number of partners. A partner and the heroes that he becomes by breakthroughs count as one.
  int8_t partnerCount() const { return partnerCount_; }

 private:
  void onLoaded(bool isComplete) override;

  int8_t partnerCount_ = 0;
};

// --- Levels ---

// A level of a hero.
struct _t_SHeroExpInfo {
  int32_t level;
  int32_t experience;  // experience needed for the next level
};

// The levels of heroes, from HeroExp.txt.
class CHeroExpIntervalData : public Table<_t_SHeroExpInfo> {
 public:
  CHeroExpIntervalData();
  const _t_SHeroExpInfo* getHeroExpInfo(int32_t level) const;
};

// --- Primordial spirit: a second level of each hero, which rises when the player feeds the spirit with items ---

// A spirit level.
struct SHeroAptitudeInfo {
  int32_t spiritLevel;  // counted from 0
  int32_t item;         // id of the food
  int32_t itemCount;    // items that one feeding takes
  int32_t experience;   // experience needed for the next level
};

// The spirit levels, from HeroAptitude.dat.
class CHeroAptitude : public Table<SHeroAptitudeInfo> {
 public:
  CHeroAptitude();
  const SHeroAptitudeInfo* getHeroAptitudeInfo(int32_t spiritLevel) const;
};

// Gains of a hero from his primordial spirit. Each array has hundredths of strength, agility, intelligence and
// stamina.
struct SHeroAptitudeDetailInfo {
  struct SpiritLevel {
    std::array<int32_t, 4> perPoint;   // gain per point of spirit experience
    std::array<int32_t, 4> onPassing;  // gain for reaching the next level

    static Columns<SpiritLevel> columns() { return {&SpiritLevel::perPoint, &SpiritLevel::onPassing}; }
  };
  int32_t heroId;
  std::array<SpiritLevel, 10> spiritLevels;
};

// What each hero gains from his primordial spirit, from HeroAptitudeDetail.dat.
class CHeroAptitudeDetail : public Table<SHeroAptitudeDetailInfo> {
 public:
  CHeroAptitudeDetail();
  const SHeroAptitudeDetailInfo* getHeroAptitudeDetailInfo(int32_t heroId) const;
};

// --- Aptitude training: spends a hero's potential on critical hits and toughness ---

// The potential that one aptitude training takes.
struct SHeroMatureInterval {
  int32_t type;  // 1 training for ingots, 2 free training
  int32_t potential;
  int32_t unused1;
};

// The two types of aptitude training, from HeroMatureInterval.dat.
class CHeroMatureInterval : public Table<SHeroMatureInterval> {
 public:
  CHeroMatureInterval();
  const SHeroMatureInterval* GetHeroMatureIntervalByType(int32_t type) const;
};

// Number and prices of the aptitude trainings that a player can make per day.
struct SMatureCostInfo {
  // Price of a training for ingots. It applies to the trainings `from` to `to` of a day, counted from 1.
  struct Band {
    int32_t from, to;
    int32_t price;  // ingots

    static Columns<Band> columns() { return {&Band::from, &Band::to, &Band::price}; }
  };

  int32_t freeTrainings;   // free trainings per day
  int32_t ingotTrainings;  // trainings for ingots per day, without VIP level
  std::array<Band, 4> bands;
};

// The prices of aptitude training, from HeroMatureCost.dat. The table has one row.
class CMatureCostInfo : public Table<SMatureCostInfo> {
 public:
  CMatureCostInfo();
};

// The aptitude trainings for ingots that a VIP level adds to SMatureCostInfo::ingotTrainings.
struct SHeroMatureVipInfo {
  int32_t vipLevel;
  int32_t extraTrainings;  // extra trainings per day
};

// The additional aptitude trainings by VIP level, from HeroMatureVipInfo.dat.
class CHeroMatureVipInfo : public Table<SHeroMatureVipInfo> {
 public:
  CHeroMatureVipInfo();
  const SHeroMatureVipInfo* GetHeroMatureIntervalByLevel(int32_t vipLevel) const;
};

// --- Evolution: makes a hero stronger, for items ---

// The evolutions of a hero.
struct SHeroJinHuaInfo {
  struct Material {
    int32_t item;   // item id, or 0 for an empty entry
    int32_t count;  // needed items
    int32_t price;  // ingots for each missing item

    static Columns<Material> columns() { return {&Material::item, &Material::count, &Material::price}; }
  };
  struct Step {
    std::array<Material, 5> materials;
    int32_t spiritLimit;  // highest spirit level after the evolution
    int32_t potential;    // gained points for aptitude training

    static Columns<Step> columns() { return {&Step::materials, &Step::spiritLimit, &Step::potential}; }
  };
  int32_t heroId;
  std::array<Step, 10> steps;
};

// The evolutions by hero, from HeroEvolution.dat.
class CHeroEvolutionData : public Table<SHeroJinHuaInfo> {
 public:
  CHeroEvolutionData();
  const SHeroJinHuaInfo* getHeroEvolutionInfo(int32_t heroId) const;
};

// --- Realm stars ---

// A realm: ten stars that the player buys one after the other for a slot of the lineup.
struct SJinjieBitData {
  struct Bonus {
    int32_t property;  // a Data::EHeroProperty
    int32_t value;     // hundredths

    static Columns<Bonus> columns() { return {&Bonus::property, &Bonus::value}; }
  };
  struct Star {
    const char* name;
    const char* description;
    int32_t cost;  // realm points
    std::array<Bonus, 5> bonuses;

    // Sums of `bonuses` as whole numbers, indexed by Data::EHeroProperty. They have no column.
    std::array<int32_t, 48> properties;

    static Columns<Star> columns() { return {&Star::name, &Star::description, &Star::cost, &Star::bonuses}; }
  };
  int32_t id;
  int32_t playerLevel;  // required player level
  std::array<Star, 10> stars;
};

// The six realms. In the game, all their values are 0: this class doesn't read RealmInfo.dat, because the server has
// added the bonuses to the properties that it sends.
class CHeroJinjieData : public Table<SJinjieBitData> {
 public:
  CHeroJinjieData();
  int LoadFromFileBin(const std::string& path) override;
  const SJinjieBitData* GetSJinjieBitDataByID(int32_t index) const;  // index counts from 0
};

// --- Affinity: a hero's bonus for wearing a certain piece of equipment ---

// The affinities of a hero.
struct SHeroEquipInfo {
  // Pieces of equipment with the same bonus. The hero gets the bonus for each of these pieces that he wears.
  struct Combination {
    std::array<int32_t, 5> equipment;  // equipment ids
    int32_t property;                  // a Data::EHeroProperty
    int32_t bonus;                     // percentage of the piece's value
    const char* text;

    static Columns<Combination> columns() {
      return {&Combination::equipment, &Combination::property, &Combination::bonus, &Combination::text};
    }
  };
  int32_t heroId;
  std::array<Combination, 4> combinations;
};

// The affinities by hero, from HeroEquipGattai.dat.
class CHeroEquipInfoData : public Table<SHeroEquipInfo> {
 public:
  CHeroEquipInfoData();
  const SHeroEquipInfo* getHeroEquipInfo(int32_t heroId) const;
};

// --- Nobody reads these tables yet; they are kept for code that builds on the client ---

// A breakthrough that turns two heroes into a new one. The breakthroughs of the game follow SHeroBaseData instead.
struct SHeroTuPoInfo {
  int32_t firstHero, secondHero;  // hero ids
  int32_t result;                 // id of the new hero
  std::array<int32_t, 3> costs;   // item id, number of items, silver
  int32_t unused2;

  int32_t key;  // see CHeroTuPoData::key
};

// The breakthroughs of two heroes, from HeroBreakThrough.dat.
class CHeroTuPoData : public Table<SHeroTuPoInfo> {
 public:
  CHeroTuPoData();

  // Returns the key of the row for two heroes.
  static constexpr uint32_t key(uint32_t firstHero, uint32_t secondHero) { return firstHero << 16 | secondHero; }
  const SHeroTuPoInfo* getHeroTuPoInfo(uint32_t key) const;
};

// A power transfer, in which a hero gives his experience to another one.
struct SHeroCGInfo {
  int32_t id;  // hero id
  std::array<int32_t, 3> unused1;
};

// The power transfers by hero, from HeroTransform.dat.
class CHeroCGData : public Table<SHeroCGInfo> {
 public:
  CHeroCGData();
  const SHeroCGInfo* getHeroCGInfo(int32_t heroId) const;
};

}  // namespace Halvorn
