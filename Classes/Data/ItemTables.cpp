/*
 * Describes the columns of the item, gem and equipment tables to the base class Table and looks up
 * their rows. A constructor lists the fields in the order of the file's columns, and an array or
 * nested structure takes as many columns as it has values. A field's size must therefore agree
 * with `columnCount`: the 28 fields of CItemBaseDataList fill 30 columns, because `unused16` takes
 * three. Lookups by key use the field given as `key`, which isn't always an id.
 */
#include "Classes/Data/ItemTables.h"

namespace Halvorn {

// --- Items and gems ---

CItemBaseDataList::CItemBaseDataList()
    : Table({.name = "CItemBaseDataList",
             .columnCount = 30,
             .columns = {&Row::id,         &Row::name,      &Row::type,        &Row::icon,           &Row::description,
                         &Row::secondText, &Row::unused6,   &Row::sellPrice,   &Row::giftPackageTag, &Row::pileLimit,
                         &Row::levelLimit, &Row::race,      &Row::buyLimit,    &Row::mergeCount,     &Row::countPerUse,
                         &Row::quality,    &Row::unused16,  &Row::gainPerItem, &Row::gemStateId,     &Row::unused21,
                         &Row::gemLevel,   &Row::gemFamily, &Row::contentId,   &Row::unused25,       &Row::enterLayer,
                         &Row::useFlag,    &Row::needItem,  &Row::forgePrice},
             .key = &Row::id,
             .columnCheck = ColumnCheck::HeaderAndRows}) {}

const SItemBaseData* CItemBaseDataList::GetItemBaseByID(int32_t itemId) const { return find(itemId); }

// Both conditions must hold, so a gem of the same quality is left out. If no book matches, the
// miss is reported and the result is an empty vector, so callers must test it before they take an
// element.
std::vector<const SItemBaseData*> CItemBaseDataList::GetItemBaseDataByQuality(int32_t quality) const {
  constexpr int32_t kSkillBook = 7;
  const auto books = findAll([&](const Row& row) { return row.type == kSkillBook && row.quality == quality; });
  if (books.empty()) {
    reportMiss({"CItemBaseDataList::GetItemBaseDataByQuality[%d] failed", "GetItemBaseDataByQuality"}, quality);
  }
  return books;
}

// The key is the gem that goes into the merge, not the one that comes out.
CBaoshiHechengBaseData::CBaoshiHechengBaseData()
    : Table({.name = "CBaoshiHechengBaseData",
             .columnCount = 7,
             .columns = {&Row::gem, &Row::unused1, &Row::description, &Row::unused3, &Row::result, &Row::costFactor},
             .key = &Row::gem,
             .columnCheck = ColumnCheck::HeaderAndRows}) {}

const SGemMerge* CBaoshiHechengBaseData::GetBaoshiHechengBase(int32_t gem) const {
  return find(gem, "CBaoshiHechengBaseData::GetBaoshiHechengBase failed");
}

// --- Equipment ---

CEquipBaseDataList::CEquipBaseDataList()
    : Table({.name = "CEquipBaseDataList",
             .columnCount = 39,
             .columns = {&Row::id,           &Row::name,
                         &Row::icon,         &Row::raceLimit,
                         &Row::type,         &Row::quality,
                         &Row::description,  &Row::levelLimit,
                         &Row::reforgePrice, &Row::forgePrice,
                         &Row::unused10,     &Row::firstHolePrice,
                         &Row::punchItems,   &Row::maxEnhanceLevel,
                         &Row::enhanceItem,  &Row::exclusive,
                         &Row::unused18,     &Row::baseProperties,
                         &Row::scoreGrowth,  &Row::maxGems,
                         &Row::nextRank,     &Row::growing,
                         &Row::divine,       &Row::star,
                         &Row::sellPrice,    &Row::smeltId,
                         &Row::suit},
             .key = &Row::id,
             .completeRow = [](Row& row) { row.scoreGrowth /= 100; },  // the file has hundredths of a percent
             .columnCheck = ColumnCheck::HeaderAndRows}) {}

// Translates a property number into a position in `growing`, whose order is that of the file's
// columns. Kind 8 gives `growing[1]`, while kind 4 gives null, which callers must check. The
// pointer refers into this row and mustn't outlive it.
const SBaseProperty* SEquipBaseData::property(size_t kind) const {
  constexpr size_t kStamina = 3, kEnergy = 8, kLowestDamage = 9;  // values of Data::EHeroProperty
  switch (kind) {
    case kStamina:
      return &growing[0];
    case kEnergy:
      return &growing[1];
    case kLowestDamage:
      return &growing[2];
    default:
      return nullptr;
  }
}

// `scoreGrowth` differs from the number in the file: `completeRow` divides it by 100 as an
// integer, so 1250 becomes 12 and the remainder is lost.
const SEquipBaseData* CEquipBaseDataList::GetEquipBaseByID(int32_t equipId) const {
  return find(equipId, "CEquipBaseDataList::GetEquipBaseByID[%d] failed");
}

CEquipExtPropBaseDataList::CEquipExtPropBaseDataList()
    : Table({.name = "CEquipExtPropBaseDataList",
             .columnCount = 17,
             .columns = {&Row::quality, &Row::limits},
             .key = &Row::quality,
             .columnCheck = ColumnCheck::HeaderAndRows}) {}

// Takes a quality in spite of its name, because `quality` is the key of this table.
const SEquipExtPropBaseData* CEquipExtPropBaseDataList::GetEquipExtPropBaseByID(int32_t quality) const {
  return find(quality, "CEquipExtPropBaseDataList::GetEquipExtPropBaseByID[%d] failed");
}

CEquipXilianBaseData::CEquipXilianBaseData()
    : Table({.name = "CEquipXilianBaseData",
             .columnCount = 9,
             .columns = {&Row::unused0, &Row::id, &Row::unused2},
             .key = &Row::id,
             .columnCheck = ColumnCheck::HeaderAndRows}) {}

const SEquipXilianBaseData* CEquipXilianBaseData::GetEquipXilianBase() const {
  // Sorting by `id`, the second column, makes the result independent of the order of the rows in
  // the file.
  const std::vector<const Row*> sortedRows = rowsByKey();
  if (!sortedRows.empty()) return sortedRows.front();

  constexpr int64_t kNoKey = 0;  // the report doesn't contain a key
  reportMiss({"CEquipXilianBaseData::GetEquipBase failed", "CEquipXilianBaseData::GetEquipXilianBase!"}, kNoKey);
  return nullptr;
}

// The key is `equip` and not `id`, so a lookup needs the piece before its rank-up. Five materials
// of three values and the two ids make 17 columns.
CEquipJinjieBaseData::CEquipJinjieBaseData()
    : Table({.name = "CEquipJinjieBaseData",
             .columnCount = 17,
             .columns = {&Row::id, &Row::equip, &Row::materials},
             .key = &Row::equip,
             .columnCheck = ColumnCheck::HeaderAndRows}) {}

const SEquipJinjieBaseData* CEquipJinjieBaseData::GetEquipJinjieBase(int32_t equip) const {
  return find(equip, "CEquipJinjieBaseData::GetEquipBase failed");
}

}  // namespace Halvorn
