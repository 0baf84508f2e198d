#include "Classes/Data/ForgeTables.h"

#include "engine/Log.h"

namespace Halvorn {

// --- Divine attributes ---

CArtifactBasedata::CArtifactBasedata()
    : Table(
          {.name = "CArtifactBasedata",
           .columnCount = 13,
           .columns = {&Row::id, &Row::name, &Row::text, &Row::level, &Row::property, &Row::value, &Row::requiredLevel,
                       unread(7), &Row::next, &Row::experience, &Row::unused10, &Row::totalExperience, &Row::previous},
           .key = &Row::id}) {}

const _SArtifactBasedata* CArtifactBasedata::GetSArtifactBasedataByID(int32_t artifactId) const {
  return find(artifactId, "CArtifactBasedata::GetSArtifactBasedataByID[%d] failed");
}

// --- Smelting and forging ---

CSmeltingBaseData::CSmeltingBaseData()
    : Table({.name = "CSmeltingBaseData",
             .columnCount = 10,
             .columns = {&Row::id, unreadText(1), unread(2, 5), &Row::points, unread(7, 9)},
             .key = &Row::id}) {}

const _SSmeltingBaseData* CSmeltingBaseData::GetSSmeltingBaseDataByID(int32_t smeltId) const {
  return find(smeltId, "CSmeltingBaseData::GetSSmeltingBaseDataByID[%d] failed");
}

CSpecialbuildBaseData::CSpecialbuildBaseData()
    : Table({.name = "CSpecialbuildBaseData",
             .columnCount = 63,
             .columns = {&Row::id, &Row::race, &Row::level, &Row::offers}}) {}

const _SpecialbuildBaseData* CSpecialbuildBaseData::GetData(int32_t race, int32_t level) const {
  const Row* offers = nullptr;
  int32_t highestLevel = 0;  // highest level of all rows
  for (const Row& row : rows()) {
    highestLevel = std::max(highestLevel, row.level);

    // The rows of a character class are in ascending order of their levels, so the last match is the best one.
    if (row.race == race && row.level <= level) offers = &row;
  }

  // Above the highest level in the table, the forge offers nothing.
  return level <= highestLevel ? offers : nullptr;
}

// --- Best enhancement ---

CEquipBestQhBaseData::CEquipBestQhBaseData()
    : Table({.name = "CEquipBestQhBaseData",
             .columnCount = 21,
             .columns = {&Row::id, &Row::kind, &Row::property, &Row::unused3, &Row::grades, &Row::unused20},
             .columnCheck = ColumnCheck::None}) {}

void CEquipBestQhBaseData::onLoaded(bool isComplete) {
  constexpr int32_t kLastKind = 10;
  rowsByKind_.clear();
  if (!isComplete) return;

  // Adds all kinds, because GetEquipBestQhBase reports a missing kind as an error. Kinds without rows keep an empty
  // map.
  for (int32_t kind = 1; kind <= kLastKind; kind++) {
    rowsByKind_.try_emplace(kind);
  }

  for (const Row& row : rows()) {
    const auto kind = rowsByKind_.find(row.kind);
    if (kind != rowsByKind_.end()) kind->second.emplace(row.property, &row);
  }
}

const CEquipBestQhBaseData::RowsByProperty* CEquipBestQhBaseData::GetEquipBestQhBase(int32_t kind) const {
  const auto found = rowsByKind_.find(kind);
  if (found != rowsByKind_.end()) return &found->second;

  engine::log("GetEquipBestQhBase %d", kind);  // the report below doesn't contain the kind
  reportMiss("CEquipBestQhBaseData::GetEquipBestQhBase failed", kind);
  return nullptr;
}

// --- Gems and equipment sets ---

CGemUpData::CGemUpData()
    : Table({.name = "CGemUpData",
             .columnCount = 12,
             .columns = {&Row::id, &Row::gem, &Row::targets, &Row::unused6, &Row::material, &Row::materialCount,
                         &Row::unused9, &Row::price},
             .key = &Row::gem}) {}

const _SGemUpData* CGemUpData::GetSGemUpData(int32_t gem) const {
  return find(gem, "CGemUpData::GetSGemUpData[%d] failed");
}

Columns<_SEquipSuitData::Bonus> _SEquipSuitData::Bonus::columns() {
  // Reads a property and its value from one cell, such as "7,300".
  constexpr auto readPropertyAndValue = [](Bonus& bonus, std::string_view cell) {
    TextCells numbers(cell, ',');
    bonus.property = static_cast<int32_t>(numbers.readNumber());
    bonus.value = static_cast<int32_t>(numbers.readNumber());
  };
  return {&Bonus::pieces, readPropertyAndValue};
}

namespace {

constexpr auto readMembers = [](_SEquipSuitData& row, std::string_view cell) { readNumbers(cell, ',', row.members); };

}  // namespace

CEquipSuitData::CEquipSuitData()
    : Table({.name = "CEquipSuitData",
             .columnCount = 9,
             .columns = {&Row::id, &Row::name, readMembers, &Row::bonuses},
             .key = &Row::key,
             .completeRow = [](Row& row) { row.key = static_cast<int8_t>(row.id); }}) {}  // see _SEquipSuitData::key

const _SEquipSuitData* CEquipSuitData::GetEquipSuitData(int32_t suitId) const {
  return find(suitId, "CEquipSuitData::GetEquipSuitData(int32_t suitId)[%d] failed");
}

// --- Mount ---

CRideBaseData::CRideBaseData()
    : Table({.name = "CRideBaseData",
             .columnCount = 22,
             .columns = {&Row::level, &Row::playerLevel, &Row::vipLevel, &Row::price, &Row::bonuses},
             .key = &Row::level}) {}

const _SRideBaseData* CRideBaseData::GetSRideBaseData(int32_t level) const {
  return find(level, "CRideBaseData::GetSRideBaseData[%d] failed");
}

}  // namespace Halvorn
