#pragma once

#include <array>
#include <cstdint>

#include "Classes/Data/Table.h"

// Heroes: their templates, and how they grow and advance.
namespace Halvorn {

// A battle property of a template, in hundredths.
struct SBaseProperty {
  int64_t base;
  int32_t growth;  // a level

  static Columns<SBaseProperty> columns() { return {&SBaseProperty::base, &SBaseProperty::growth}; }
};

// --- Templates ---

struct SHeroBaseData {
  int32_t id;
  const char* name;
  int32_t quality;
  const char* description;
  int32_t sellPrice;
  int32_t icon;
  int32_t namePicture;
  int32_t race;
  int32_t levelUpLimit;
  int32_t openLevel;
  int32_t attackType;
  std::array<SBaseProperty, 23> properties;  // the file has the first seven
  int32_t attackOffsetX, attackOffsetY;      // where it lands beside its target
  int32_t distanceAttackType;                // 0: attacks from where it stands
  float height;                              // of the name and the bars over the hero
  int32_t vipLevel;                          // required
  int32_t listId;                            // key of the hero in the hero lists

  int32_t evolutionLimit;      // 0 to 10
  int32_t aptitude;            // the grade that the hero begins with
  int32_t maturePerLevel;      // potential that a level gives
  int32_t skill;               // the innate one
  int32_t transferExperience;  // that the hero is worth besides his own
  int32_t breakThroughHero;    // whom he becomes, 0 at the end of the chain
  int32_t highestQuality;      // of the chain
  int32_t breakThroughStones, breakThroughCopies;
  int32_t breakThroughPrice;  // silver

  // --- Nobody calls these yet
  int32_t getBasePropValueByIndex(int index) const;  // from 3 to 22
  int32_t GetBaseBattleValue() const;                // the combat power that the hero begins with
};

constexpr int32_t kLastLeadHero = 9;  // the player's own forms have the first ids

class CHeroBaseDataList : public Table<SHeroBaseData> {
 public:
  CHeroBaseDataList();
  const SHeroBaseData* GetHeroBaseByID(int32_t heroId) const;

  // Heroes that are not one of the player's own: the partners.
  int8_t partnerCount() const { return partnerCount_; }

 private:
  void loaded(bool whole) override;
  int8_t partnerCount_ = 0;
};

// --- Growth ---

struct _t_SHeroExpInfo {
  int32_t level;
  int32_t experience;  // to pass the level
};

class CHeroExpIntervalData : public Table<_t_SHeroExpInfo> {
 public:
  CHeroExpIntervalData();
  const _t_SHeroExpInfo* getHeroExpInfo(int32_t level) const;
};

// One cultivation grade; the row's position is the grade.
struct SHeroAptitudeInfo {
  int32_t grade;
  int32_t item;  // consumed by a cultivation
  int32_t itemCount;
  int32_t steps;  // cultivations in the grade
};

class CHeroAptitude : public Table<SHeroAptitudeInfo> {
 public:
  CHeroAptitude();
  const SHeroAptitudeInfo* getHeroAptitudeInfo(int32_t grade) const;
};

// What the cultivation grades give a hero: four battle properties, in hundredths.
struct SHeroAptitudeDetailInfo {
  struct Grade {
    std::array<int32_t, 4> perStep;
    std::array<int32_t, 4> onPassing;

    static Columns<Grade> columns() { return {&Grade::perStep, &Grade::onPassing}; }
  };
  int32_t heroId;
  std::array<Grade, 10> grades;
};

class CHeroAptitudeDetail : public Table<SHeroAptitudeDetailInfo> {
 public:
  CHeroAptitudeDetail();
  const SHeroAptitudeDetailInfo* getHeroAptitudeDetailInfo(int32_t heroId) const;
};

struct SHeroMatureInterval {
  int32_t type;  // of training: 1 or 2
  int32_t interval;
  int32_t potential;  // spent by a training; also the total that marks a hero as having reached the type's bound
};

class CHeroMatureInterval : public Table<SHeroMatureInterval> {
 public:
  CHeroMatureInterval();
  const SHeroMatureInterval* GetHeroMatureIntervalByType(int32_t type) const;
};

struct SMatureCostInfo {
  struct Band {
    int32_t from, to, price;

    static Columns<Band> columns() { return {&Band::from, &Band::to, &Band::price}; }
  };
  std::array<Band, 5> bands;
};

class CMatureCostInfo : public Table<SMatureCostInfo> {
 public:
  CMatureCostInfo();
};

struct SHeroMatureVipInfo {
  int32_t vipLevel;
  int32_t extraTrainings;
};

class CHeroMatureVipInfo : public Table<SHeroMatureVipInfo> {
 public:
  CHeroMatureVipInfo();
  const SHeroMatureVipInfo* GetHeroMatureIntervalByLevel(int32_t vipLevel) const;
};

// --- Advancement ---

struct SHeroJinHuaInfo {
  struct Material {
    int32_t item;  // 0 for none
    int32_t count;
    int32_t price;  // of a missing piece

    static Columns<Material> columns() { return {&Material::item, &Material::count, &Material::price}; }
  };
  struct Step {
    std::array<Material, 5> materials;
    int32_t aptitude;  // grade that the step reaches
    int32_t mature;    // points that the step adds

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

struct SHeroTuPoInfo {
  int32_t firstHero, secondHero;
  int32_t kind;
  int32_t result;  // the hero that the breakthrough yields
  std::array<int32_t, 3> costs;

  int32_t key;  // both heroes, see CHeroTuPoData::key
};

class CHeroTuPoData : public Table<SHeroTuPoInfo> {
 public:
  CHeroTuPoData();
  static constexpr uint32_t key(uint32_t firstHero, uint32_t secondHero) { return firstHero << 16 | secondHero; }
  const SHeroTuPoInfo* getHeroTuPoInfo(uint32_t key) const;
};

struct SHeroCGInfo {
  int32_t id;
  std::array<int32_t, 3> values;
};

class CHeroCGData : public Table<SHeroCGInfo> {
 public:
  CHeroCGData();
  const SHeroCGInfo* getHeroCGInfo(int32_t id) const;
};

struct SJinjieBitData {
  struct Bonus {
    int32_t property;
    int32_t value;  // in hundredths

    static Columns<Bonus> columns() { return {&Bonus::property, &Bonus::value}; }
  };
  struct Star {
    const char* name;
    const char* description;
    int32_t cost;
    std::array<Bonus, 5> bonuses;
    std::array<int32_t, 48> properties;  // the bonuses by battle property, whole numbers

    static Columns<Star> columns() { return {&Star::name, &Star::description, &Star::cost, &Star::bonuses}; }
  };
  int32_t id;
  int32_t playerLevel;  // from which the realm counts as reached
  std::array<Star, 10> stars;
};

// Always six realms. The binary file is left alone: the server sends what the realms give, and their rows stay 0.
class CHeroJinjieData : public Table<SJinjieBitData> {
 public:
  CHeroJinjieData();
  int LoadFromFileBin(const std::string& path) override;
  const SJinjieBitData* GetSJinjieBitDataByID(int32_t index) const;
};

// Pieces of equipment that strengthen a certain hero.
struct SHeroEquipInfo {
  struct Combination {
    std::array<int32_t, 5> equipment;
    int32_t property;
    int32_t bonus;  // in hundredths of the piece's own value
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
