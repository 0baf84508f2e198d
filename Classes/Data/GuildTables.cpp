#include "Classes/Data/GuildTables.h"

#include "engine/Utf8.h"

namespace Halvorn {

CUnitedCheckinBasedata::CUnitedCheckinBasedata()
    : Table({.name = "CUnitedCheckinBasedata",
             .width = 4,
             .columns = {&Row::vipLevel, &Row::checkins},
             .key = &Row::vipLevel}) {}

const _SUnitedCheckinBasedata* CUnitedCheckinBasedata::GetSUnitedCheckinBasedataByID(int32_t vipLevel) const {
  return find(vipLevel);
}

CUnitedCheckinReward::CUnitedCheckinReward()
    : Table({.name = "CUnitedCheckinReward",
             .width = 5,
             .columns = {&Row::unused0, &Row::price, &Row::unused2, &Row::contribution, &Row::experience}}) {}

CUnitedBasedata::CUnitedBasedata()
    : Table({.name = "CUnitedBasedata",
             .width = 4,
             .columns = {&Row::level, &Row::experience, &Row::members, &Row::officers},
             .key = &Row::level}) {}

const _SUnitedBasedata* CUnitedBasedata::GetSUnitedBasedataByID(int32_t level) const { return find(level); }

CUnitedChapterBasedata::CUnitedChapterBasedata()
    : Table({.name = "CUnitedChapterBasedata",
             .width = 14,
             .columns = {&Row::id, &Row::name, &Row::text, &Row::life, &Row::silver, &Row::contribution, &Row::chapter,
                         &Row::resetPrice, &Row::unused8, &Row::items},
             .key = &Row::id}) {}

const _SUnitedChapterBasedata* CUnitedChapterBasedata::GetSUnitedChapterBasedataByID(int32_t chapter) const {
  return find(chapter, "CUnitedChapterBasedata::GetSUnitedChapterBasedataByID[%d] failed");
}

CGHExerciseRoomData::CGHExerciseRoomData()
    : Table({.name = "CGHExerciseRoomData",
             .width = 7,
             .columns = {&Row::level, &Row::guildLevel, &Row::buildPrice, &Row::playerLevel, &Row::price,
                         &Row::experience, &Row::times},
             .key = &Row::level}) {}

const _SGHExerciseRoomData* CGHExerciseRoomData::GetGHExerciseRoomData(int32_t level) const {
  return find(level, "CGHExerciseRoomData::read data failed");
}

namespace {

// Returns the set of the numbers in a list such as "1,2,5".
std::bitset<256> numberSet(std::string_view list) {
  std::bitset<256> numbers;
  for (TextCells cells(list, ','); cells.more();) {
    numbers.set(static_cast<uint8_t>(cells.number()));
  }
  return numbers;
}

}  // namespace

CBusinessSkillRoleData::CBusinessSkillRoleData()
    : Table({.name = "CBusinessSkillRoleData",
             .width = 2,
             .columns = {&Row::hero, [](Row& row, std::string_view cell) { row.types = numberSet(cell); }},
             .key = &Row::hero}) {}

const _SBusinessSkillRole* CBusinessSkillRoleData::GetBusinessSkillRoleData(uint16_t heroId) const {
  return find(heroId, "CBusinessSkillRoleData::GetBusinessSkillRoleData failed");
}

bool CBusinessSkillRoleData::CheckRoleHaveSKill(uint16_t heroId, uint8_t type) const {
  const Row* row = find(heroId);
  return row && row->types[type];
}

namespace {

// Reads the permitted maps for each quality of a trade skill, such as "0|1|1,2|1,2,4".
void readMaps(_SBusinessSkillBase& row, std::string_view cell) {
  TextCells parts(cell, '|');
  for (auto& quality : row.qualities) {
    quality.maps = numberSet(parts.text());
  }
}

// Reads the highest level for each quality of a trade skill, such as "0|3|8|15".
void readLevelCaps(_SBusinessSkillBase& row, std::string_view cell) {
  TextCells parts(cell, '|');
  for (auto& quality : row.qualities) {
    quality.levelCap = static_cast<int32_t>(parts.number());
  }
}

// Reads the names of the qualities, which are separated by "|".
void readQualityNames(_SBusinessSkillBase& row, std::string_view cell) {
  TextCells parts(cell, '|');
  for (auto& quality : row.qualities) {
    const std::string_view name = engine::utf8::cut(parts.text(), sizeof quality.name - 1);
    name.copy(quality.name, sizeof quality.name);
  }
}

}  // namespace

CBusinessSkillBaseData::CBusinessSkillBaseData()
    : Table({.name = "CBusinessSkillBaseData",
             .width = 5,
             .columns = {&Row::type, &Row::name, [](Row& row, std::string_view cell) { readMaps(row, cell); },
                         [](Row& row, std::string_view cell) { readLevelCaps(row, cell); },
                         [](Row& row, std::string_view cell) { readQualityNames(row, cell); }},
             .key = &Row::type}) {}

const _SBusinessSkillBase* CBusinessSkillBaseData::GetBusinessSkillData(uint8_t type) const {
  return find(type, "CBusinessSkillBaseData::GetBusinessSkillData failed");
}

namespace {

// Reads the requirements for each quality of a trade skill, such as "18#0|20#0|25#0".
void readRequirements(_SBusinessSkillLearn& row, std::string_view cell) {
  TextCells parts(cell, '|');
  for (auto& requirement : row.requirements) {
    TextCells numbers(parts.text(), '#');
    requirement.level = static_cast<int16_t>(numbers.number());
    requirement.unused = static_cast<uint8_t>(numbers.number());
  }
}

// Reads two costs for each quality of a trade skill, such as "6,0,5000#0,0,0|6,0,20000#1,502,5". A cost consists of
// kind, id and count.
void readCosts(_SBusinessSkillLearn& row, std::string_view cell) {
  constexpr size_t kCostsPerQuality = 2;
  TextCells parts(cell, '|');
  for (size_t first = 0; first < row.costs.size(); first += kCostsPerQuality) {
    TextCells costs(parts.text(), '#');
    for (size_t i = 0; i < kCostsPerQuality; i++) {
      TextCells numbers(costs.text(), ',');
      _SBusinessSkillLearn::Cost& cost = row.costs[first + i];
      cost.kind = static_cast<uint8_t>(numbers.number());
      cost.id = static_cast<int16_t>(numbers.number());
      cost.count = static_cast<int32_t>(numbers.number());
    }
  }
}

}  // namespace

CBusinessSkillLearnData::CBusinessSkillLearnData()
    : Table({.name = "CBusinessSkillLearnData",
             .width = 4,
             .columns = {&Row::type, &Row::name, [](Row& row, std::string_view cell) { readRequirements(row, cell); },
                         [](Row& row, std::string_view cell) { readCosts(row, cell); }},
             .key = &Row::type}) {}

const _SBusinessSkillLearn* CBusinessSkillLearnData::GetBusinessSkillLearnData(uint8_t type) const {
  return find(type, "CBusinessSkillLearnData::GetBusinessSkillLearnData failed");
}

CBusinessMapData::CBusinessMapData()
    : Table({.name = "CBusinessMapData",
             .width = 8,
             .columns = {&Row::id, &Row::name, &Row::duration, &Row::worth,
                         [](Row& row, std::string_view cell) { readNumbers(cell, ',', row.skills); }, unreadText(5),
                         &Row::notice, &Row::tip},
             .key = &Row::id}) {}

const _SBusinessMap* CBusinessMapData::GetBusinessMapInfoById(int32_t mapId) const {
  return find(mapId, "CBusinessMapData::GetBusinessMapInfoById(int32_t mapId)[%d] failed");
}

const _SBusinessMap* CBusinessMapData::GetBusinessMapInfoByIndex(int32_t position) const {
  const bool exists = position >= 0 && position < static_cast<int32_t>(index().size());
  return exists ? at(index()[position]) : nullptr;
}

bool CBusinessMapData::isHaveBusinessSkillType(const _SBusinessMap* map, uint8_t type) {
  if (!map || type == 0) return false;  // 0 fills the free places of `skills`
  return std::ranges::count(map->skills, type) > 0;
}

int32_t CBusinessMapData::GetBusinessMapNumber(uint8_t type) const {
  return static_cast<int32_t>(GetBusinessMaps(type).size());
}

std::vector<int32_t> CBusinessMapData::GetBusinessMaps(uint8_t type) const {
  std::vector<int32_t> maps;
  for (size_t i = 0; i < index().size(); i++) {
    const Row& map = rows()[index()[i]];
    if (isHaveBusinessSkillType(&map, type)) maps.push_back(map.id);
  }
  return maps;
}

CSociatyConvoyData::CSociatyConvoyData()
    : Table({.name = "CSociatyConvoyData",
             .width = 4,
             .columns = {&Row::level, &Row::guildLevel, &Row::price,
                         [](Row& row, std::string_view cell) { readNumbers(cell, ',', row.maps); }},
             .key = &Row::level}) {}

const _SSociatyConvoyData* CSociatyConvoyData::GetSociatyConvoyData(int32_t level) const {
  return find(level, "CSociatyConvoyData::GetSociatyConvoyData(int32_t convoyLevel)[%d] failed");
}

CBusinessVipData::CBusinessVipData()
    : Table({.name = "CBusinessVipData",
             .width = 3,
             .columns = {&Row::vipLevel, &Row::members, &Row::teams},
             .key = &Row::vipLevel}) {}

const _SBusinessVipData* CBusinessVipData::GetBusinessVipData(int32_t vipLevel) const {
  return find(vipLevel, "CBusinessVipData::GetBusinessVipData(int32_t vipLevel)[%d] failed");
}

}  // namespace Halvorn
