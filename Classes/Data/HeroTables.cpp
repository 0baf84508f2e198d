#include "Classes/Data/HeroTables.h"

#include <algorithm>
#include <initializer_list>

#include "Classes/Core/Assert.h"

namespace Halvorn {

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

void CHeroBaseDataList::onLoaded(bool /*isComplete*/) {
  const auto comesFromBreakthrough = [this](const Row& hero) {
    return std::ranges::any_of(rows(), [&](const Row& other) { return other.breakThroughHero == hero.id; });
  };

  // A partner keeps his place when he becomes another hero, so that hero doesn't count.
  const auto isCounted = [&](const Row& hero) { return hero.id > kLastLeadHero && !comesFromBreakthrough(hero); };
  partnerCount_ = static_cast<int8_t>(std::ranges::count_if(rows(), isCounted));
}

const SHeroBaseData* CHeroBaseDataList::GetHeroBaseByID(int32_t heroId) const {
  return find(heroId, "CHeroBaseDataList::GetHeroBaseByID[%d] failed");
}

int32_t SHeroBaseData::getBasePropValueByIndex(int index) const {
  // The properties 0 to 2 are reported, too, but have a value nevertheless.
  HALVORN_CHECK(index >= 3 && index <= 22, "error index");
  const bool exists = index >= 0 && static_cast<size_t>(index) < properties.size();
  if (!exists) return 0;

  return static_cast<int32_t>(properties[static_cast<size_t>(index)].base / 100);
}

// Adds up the battle properties in groups. The numbers in braces are Data::EHeroProperty values. Each group has a
// weight, which nothing explains.
int32_t SHeroBaseData::GetBaseBattleValue() const {
  const auto sumOf = [this](std::initializer_list<size_t> indices) {
    int64_t sum = 0;
    for (const size_t i : indices) {
      sum += properties[i].base;
    }
    return static_cast<float>(sum);
  };

  const float hundredths = sumOf({3}) / 15 + sumOf({0}) / 5 + sumOf({8, 9}) / 1.5f + sumOf({10, 13, 16, 19}) / 10 +
                           sumOf({11}) + sumOf({14, 17, 20}) / 5;
  return static_cast<int32_t>(hundredths / 100);
}

// --- Levels ---

CHeroExpIntervalData::CHeroExpIntervalData()
    : Table({.name = "CHeroExpIntervalData",
             .columnCount = 2,
             .columns = {&Row::level, &Row::experience},
             .key = &Row::level,
             .lastWins = true,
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

const SHeroAptitudeInfo* CHeroAptitude::getHeroAptitudeInfo(int32_t spiritLevel) const { return at(spiritLevel); }

CHeroAptitudeDetail::CHeroAptitudeDetail()
    : Table({.name = "CHeroAptitudeDetail",
             .columnCount = 81,
             .columns = {&Row::heroId, &Row::spiritLevels},
             .key = &Row::heroId,
             .lastWins = true,
             .log = {.successfulLine = ""}}) {}

const SHeroAptitudeDetailInfo* CHeroAptitudeDetail::getHeroAptitudeDetailInfo(int32_t heroId) const {
  return find(heroId, "CHeroAptitudeDetail::getHeroAptitudeDetailInfo[%d] failed");
}

// --- Aptitude training ---
//
// In the log, CHeroMatureInterval and CHeroMatureVipInfo are both called CHeroMatureCost.

CHeroMatureInterval::CHeroMatureInterval()
    : Table({.name = "CHeroMatureCost",
             .columnCount = 3,
             .columns = {&Row::type, &Row::unused1, &Row::potential},
             .key = &Row::type}) {}

const SHeroMatureInterval* CHeroMatureInterval::GetHeroMatureIntervalByType(int32_t type) const {
  return find(type, "GetHeroMatureIntervalByType: type [%d] error");
}

CMatureCostInfo::CMatureCostInfo()
    : Table({.name = "CMatureCostInfo",
             .columnCount = 15,
             .columns = {&Row::freeTrainings, &Row::ingotTrainings, unread(2), &Row::bands}}) {}

CHeroMatureVipInfo::CHeroMatureVipInfo()
    : Table({.name = "CHeroMatureCost",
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
             .lastWins = true}) {}

const SHeroJinHuaInfo* CHeroEvolutionData::getHeroEvolutionInfo(int32_t heroId) const {
  return find(heroId, "CHeroJinHuaDataList::getHeroEvolutionInfo[%d] failed");
}

// --- Realm stars ---

namespace {

// Sets `properties` of all stars.
void sumBonuses(SJinjieBitData& realm) {
  for (SJinjieBitData::Star& star : realm.stars) {
    const auto propertyCount = static_cast<int32_t>(star.properties.size());
    for (const SJinjieBitData::Bonus& bonus : star.bonuses) {
      const bool isPropertyKnown = bonus.property >= 0 && bonus.property < propertyCount;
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

int CHeroJinjieData::LoadFromFileBin(const std::string& /*path*/) { return 1; }

const SJinjieBitData* CHeroJinjieData::GetSJinjieBitDataByID(int32_t index) const {
  return at(index, "CHeroJinjieData::GetSJinjieBitDataByID[%d] failed");
}

// --- Affinity ---

CHeroEquipInfoData::CHeroEquipInfoData()
    : Table({.name = "CHeroEquipInfoData",
             .columnCount = 33,
             .columns = {&Row::heroId, &Row::combinations},
             .key = &Row::heroId,
             .lastWins = true}) {}

const SHeroEquipInfo* CHeroEquipInfoData::getHeroEquipInfo(int32_t heroId) const {
  return find(heroId, "CHeroEquipInfoData::getHeroEquipInfo[%d] failed");
}

// --- Tables that nobody reads yet ---

CHeroTuPoData::CHeroTuPoData()
    : Table({.name = "CHeroTuPoData",
             .columnCount = 7,
             .columns = {&Row::firstHero, &Row::secondHero, &Row::unused2, &Row::result, &Row::costs},
             .key = &Row::key,
             .lastWins = true,
             .completeRow = [](Row& row) { row.key = static_cast<int32_t>(key(row.firstHero, row.secondHero)); }}) {}

const SHeroTuPoInfo* CHeroTuPoData::getHeroTuPoInfo(uint32_t key) const { return find(static_cast<int32_t>(key)); }

CHeroCGData::CHeroCGData()
    : Table({.name = "CHeroCGData",
             .columnCount = 4,
             .columns = {&Row::id, &Row::unused1},
             .key = &Row::id,
             .lastWins = true}) {}

const SHeroCGInfo* CHeroCGData::getHeroCGInfo(int32_t heroId) const {
  return find(heroId, "CHeroCGDataList::getHeroCGInfo[%d] failed");
}

}  // namespace Halvorn
