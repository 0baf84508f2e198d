/*
 * Describes the columns of the hero tables to the base class Table, looks up rows, and derives
 * values from them. Most getters search by key with `find`, while tables without a key are read by
 * position with `at`, so there the order of the rows matters. Some values don't come from the
 * files: the number of partners is counted after loading, and star sums and hero pair keys are
 * computed through `completeRow`. Base properties are stored in hundredths, and the methods of
 * SHeroBaseData turn them into whole numbers.
 */
#include "Classes/Data/HeroTables.h"

#include <algorithm>
#include <initializer_list>

#include "Classes/Core/Assert.h"

namespace Halvorn {

// Columns are numbered from 0, and the `unread` ranges include both ends. The fields up to
// `attackType` take the columns 0 to 10, and `properties` ends at column 24, right before the
// first gap. The last gap ends at column 68, which gives 69 columns. Inserting a column shifts all
// later numbers, so the ranges and `columnCount` have to change with it.
CHeroBaseDataList::CHeroBaseDataList()
    : Table({.name = "CHeroBaseDataList",
             .columnCount = 69,
             .columns = {&Row::id,
                         &Row::name,
                         &Row::quality,
                         &Row::description,
                         &Row::sellPrice,
                         &Row::icon,
                         &Row::namePicture,
                         &Row::race,
                         &Row::levelUpLimit,
                         &Row::openLevel,
                         &Row::attackType,
                         {&Row::properties, 7},
                         unread(25, 42),
                         &Row::attackOffsetX,
                         &Row::attackOffsetY,
                         &Row::distanceAttackType,
                         &Row::height,
                         unread(47, 50),
                         &Row::vipLevel,
                         &Row::listId,
                         &Row::evolutionLimit,
                         &Row::spiritLimit,
                         &Row::potentialPerLevel,
                         &Row::skill,
                         &Row::transferExperience,
                         &Row::breakThroughHero,
                         &Row::highestQuality,
                         &Row::breakThroughStones,
                         &Row::breakThroughCopies,
                         &Row::breakThroughPrice,
                         unread(63, 68)},
             .key = &Row::id}) {}

// This needs the whole table, because the row that names a hero as its breakthrough may stand
// before or after his own. The count is made even if loading was incomplete.
void CHeroBaseDataList::onLoaded(bool /*isComplete*/) {
  const auto comesFromBreakthrough = [this](const Row& hero) {
    return std::ranges::any_of(rows(), [&](const Row& other) { return other.breakThroughHero == hero.id; });
  };

  // A partner keeps his place when he becomes another hero, so the other hero doesn't count.
  const auto isCounted = [&](const Row& hero) { return hero.id > kLastLeadHero && !comesFromBreakthrough(hero); };
  // If partner A becomes B by a breakthrough, A counts and B doesn't, which makes one. Lead heroes
  // are left out by their ids. The result is stored in 8 bits, so it can't exceed 127.
  partnerCount_ = static_cast<int8_t>(std::ranges::count_if(rows(), isCounted));
}

const SHeroBaseData* CHeroBaseDataList::GetHeroBaseByID(int32_t heroId) const {
  return find(heroId, "CHeroBaseDataList::GetHeroBaseByID[%d] failed");
}

int32_t SHeroBaseData::getBasePropValueByIndex(int index) const {
  HALVORN_CHECK(index >= 3 && index <= 22, "error index");

  // The properties 0 to 2 exist, although the check above reports them as errors.
  const bool exists = index >= 0 && static_cast<size_t>(index) < properties.size();
  // An index outside the array gives 0, which a caller can't tell from a property whose value is
  // 0.
  if (!exists) return 0;

  // The fraction is dropped, not rounded: a base of 1250 gives 12, and 99 gives 0.
  return static_cast<int32_t>(properties[static_cast<size_t>(index)].base / 100);
}

// Adds up the battle properties in groups. Each group has a weight. The reason for these groups and weights is unknown.
int32_t SHeroBaseData::GetBaseBattleValue() const {
  // Values of Data::EHeroProperty, which has no names for the last two.
  constexpr size_t kStrength = 0, kStamina = 3, kEnergy = 8, kLowestDamage = 9, kHighestDamage = 10, kDefence = 11,
                   kResistance = 13, kCritical = 14, kDodging = 16, kToughness = 17, kProperty19 = 19, kProperty20 = 20;
  const auto sumOf = [this](std::initializer_list<size_t> group) {
    int64_t sum = 0;
    for (const size_t property : group) {
      sum += properties[property].base;
    }
    // Returning a float makes the divisions below keep their fractions. With integers, 100 / 15
    // would be 6.
    return static_cast<float>(sum);
  };

  // For example, stamina 3000, strength 1000 and defence 500, with all else 0, give 200 + 200 +
  // 500 = 900, and so a battle value of 9. Dividing by a larger number means a smaller weight, so
  // defence counts in full and stamina least.
  const float hundredths = sumOf({kStamina}) / 15 + sumOf({kStrength}) / 5 + sumOf({kEnergy, kLowestDamage}) / 1.5f +
                           sumOf({kHighestDamage, kResistance, kDodging, kProperty19}) / 10 + sumOf({kDefence}) +
                           sumOf({kCritical, kToughness, kProperty20}) / 5;
  // The fraction is dropped only here, after all groups are added, so small groups still
  // contribute to the total.
  return static_cast<int32_t>(hundredths / 100);
}

// --- Levels ---

CHeroExpIntervalData::CHeroExpIntervalData()
    : Table({.name = "CHeroExpIntervalData",
             .columnCount = 2,
             .columns = {&Row::level, &Row::experience},
             .key = &Row::level,
             .lastDuplicateWins = true,
             .log = {.successfulLine = ""}}) {}

const _t_SHeroExpInfo* CHeroExpIntervalData::getHeroExpInfo(int32_t level) const {
  return find(level, "CHeroExpIntervalData::getHeroExpInfo[%d] failed");
}

// --- Primordial spirit ---

CHeroAptitude::CHeroAptitude()
    : Table({.name = "CHeroAptitude",
             .columnCount = 4,
             .columns = {&Row::spiritLevel, &Row::item, &Row::itemCount, &Row::experience},
             .log = {.successfulLine = ""}}) {}

// The level is used as the position of the row, and the column `spiritLevel` isn't compared. The
// rows have to be in the order of the levels, without gaps.
const SHeroAptitudeInfo* CHeroAptitude::getHeroAptitudeInfo(int32_t spiritLevel) const { return at(spiritLevel); }

// The hero id takes one column and `spiritLevels` the other 80. If a hero has several rows, the
// last one counts.
CHeroAptitudeDetail::CHeroAptitudeDetail()
    : Table({.name = "CHeroAptitudeDetail",
             .columnCount = 81,
             .columns = {&Row::heroId, &Row::spiritLevels},
             .key = &Row::heroId,
             .lastDuplicateWins = true,
             .log = {.successfulLine = ""}}) {}

const SHeroAptitudeDetailInfo* CHeroAptitudeDetail::getHeroAptitudeDetailInfo(int32_t heroId) const {
  return find(heroId, "CHeroAptitudeDetail::getHeroAptitudeDetailInfo[%d] failed");
}

// --- Aptitude training ---

CHeroMatureInterval::CHeroMatureInterval()
    : Table({.name = "CHeroMatureCost",  // not the name of the class
             .columnCount = 3,
             .columns = {&Row::type, &Row::unused1, &Row::potential},
             .key = &Row::type}) {}

const SHeroMatureInterval* CHeroMatureInterval::GetHeroMatureIntervalByType(int32_t type) const {
  return find(type, "GetHeroMatureIntervalByType: type [%d] error");
}

// `bands` fills the last 12 of the 15 columns, after the two numbers of trainings and the skipped
// column 2. There is no key to search for.
CMatureCostInfo::CMatureCostInfo()
    : Table({.name = "CMatureCostInfo",
             .columnCount = 15,
             .columns = {&Row::freeTrainings, &Row::ingotTrainings, unread(2), &Row::bands}}) {}

// CHeroMatureInterval has the same `.name`, so this text doesn't tell the two tables apart.
CHeroMatureVipInfo::CHeroMatureVipInfo()
    : Table({.name = "CHeroMatureCost",  // not the name of the class
             .columnCount = 2,
             .columns = {&Row::vipLevel, &Row::extraTrainings},
             .key = &Row::vipLevel}) {}

const SHeroMatureVipInfo* CHeroMatureVipInfo::GetHeroMatureIntervalByLevel(int32_t vipLevel) const {
  return find(vipLevel, "GetHeroMatureIntervalByLevel: type [%d] error");
}

// --- Evolution ---

CHeroEvolutionData::CHeroEvolutionData()
    : Table({.name = "CHeroEvolutionData",
             .columnCount = 171,
             .columns = {&Row::heroId, &Row::steps},
             .key = &Row::heroId,
             .lastDuplicateWins = true}) {}

// The failure text starts with CHeroJinHuaDataList, not with the name of this class, which matters
// when searching for it.
const SHeroJinHuaInfo* CHeroEvolutionData::getHeroEvolutionInfo(int32_t heroId) const {
  return find(heroId, "CHeroJinHuaDataList::getHeroEvolutionInfo[%d] failed");
}

// --- Realm stars ---

namespace {

// Adds up the bonuses of each star in its `properties`. The bonuses are hundredths, and the sums are whole numbers.
void sumBonuses(SJinjieBitData& realm) {
  for (SJinjieBitData::Star& star : realm.stars) {
    // The signed type lets the check below compare with a negative property number without turning
    // it into a huge unsigned one.
    const auto propertyCount = static_cast<int32_t>(star.properties.size());
    for (const SJinjieBitData::Bonus& bonus : star.bonuses) {
      const bool isPropertyKnown = bonus.property >= 0 && bonus.property < propertyCount;
      // Each bonus loses its fraction separately: two bonuses of 150 add 1 + 1 = 2, not 3. The
      // sums have to start at 0, and a second run on the same row would double them. A star's sums
      // contain its own bonuses only, not those of other stars.
      if (isPropertyKnown) star.properties[bonus.property] += bonus.value / 100;
    }
  }
}

}  // namespace

CHeroJinjieData::CHeroJinjieData()
    : Table({.name = "CHeroJinjieData",
             .columnCount = 132,
             .columns = {&Row::id, &Row::playerLevel, &Row::stars},
             .fixedRows = 6,
             .completeRow = [](Row& row) { sumBonuses(row); }}) {}

// Reads nothing, because the server has added the bonuses of the stars already. All values stay 0.
int CHeroJinjieData::LoadFromFileBin(const std::string& /*path*/) { return 1; }

// In spite of the name, the argument is the position of the row and not the value in the column
// `id`, because the table has no key.
const SJinjieBitData* CHeroJinjieData::GetSJinjieBitDataByID(int32_t index) const {
  return at(index, "CHeroJinjieData::GetSJinjieBitDataByID[%d] failed");
}

// --- Affinity ---

CHeroEquipInfoData::CHeroEquipInfoData()
    : Table({.name = "CHeroEquipInfoData",
             .columnCount = 33,
             .columns = {&Row::heroId, &Row::combinations},
             .key = &Row::heroId,
             .lastDuplicateWins = true}) {}

const SHeroEquipInfo* CHeroEquipInfoData::getHeroEquipInfo(int32_t heroId) const {
  return find(heroId, "CHeroEquipInfoData::getHeroEquipInfo[%d] failed");
}

// --- Tables that nobody reads yet ---

CHeroTuPoData::CHeroTuPoData()
    : Table({.name = "CHeroTuPoData",
             .columnCount = 7,
             .columns = {&Row::firstHero, &Row::secondHero, &Row::unused2, &Row::result, &Row::costs},
             .key = &Row::key,
             .lastDuplicateWins = true,
             .completeRow = [](Row& row) { row.key = static_cast<int32_t>(key(row.firstHero, row.secondHero)); }}) {}

// The caller has to build the argument with the function `key` from both hero ids, as
// `completeRow` does for the rows. Both sides are cast to int32_t in the same way, so keys with
// the highest bit set match too.
const SHeroTuPoInfo* CHeroTuPoData::getHeroTuPoInfo(uint32_t key) const { return find(static_cast<int32_t>(key)); }

// `unused1` takes the three columns after the id, so a lookup tells a caller little more than
// whether the hero has a row.
CHeroCGData::CHeroCGData()
    : Table({.name = "CHeroCGData",
             .columnCount = 4,
             .columns = {&Row::id, &Row::unused1},
             .key = &Row::id,
             .lastDuplicateWins = true}) {}

const SHeroCGInfo* CHeroCGData::getHeroCGInfo(int32_t heroId) const {
  return find(heroId, "CHeroCGDataList::getHeroCGInfo[%d] failed");
}

}  // namespace Halvorn
