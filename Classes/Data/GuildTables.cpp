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
             .columns = {&Row::value0, &Row::price, &Row::value2, &Row::contribution, &Row::experience}}) {}

CUnitedBasedata::CUnitedBasedata()
    : Table({.name = "CUnitedBasedata",
             .width = 4,
             .columns = {&Row::level, &Row::experience, &Row::members, &Row::officers},
             .key = &Row::level}) {}

const _SUnitedBasedata* CUnitedBasedata::GetSUnitedBasedataByID(int32_t level) const { return find(level); }

CUnitedChapterBasedata::CUnitedChapterBasedata()
    : Table({.name = "CUnitedChapterBasedata",
             .width = 14,
             .columns = {&Row::id, &Row::name, &Row::text, &Row::life, &Row::values4, &Row::chapter, &Row::resetPrice,
                         &Row::values8, &Row::items},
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

std::bitset<256> setOf(std::string_view list) {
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
             .columns = {&Row::hero, [](Row& row, std::string_view cell) { row.types = setOf(cell); }},
             .key = &Row::hero}) {}

const _SBusinessSkillRole* CBusinessSkillRoleData::GetBusinessSkillRoleData(uint16_t heroId) const {
  return find(heroId, "CBusinessSkillRoleData::GetBusinessSkillRoleData failed");
}

bool CBusinessSkillRoleData::CheckRoleHaveSKill(uint16_t heroId, uint8_t type) const {
  const Row* row = find(heroId);
  return row && row->types[type];
}

// Each cell has a piece for every quality: "1,2|1,2,3|..."
CBusinessSkillBaseData::CBusinessSkillBaseData()
    : Table({.name = "CBusinessSkillBaseData",
             .width = 5,
             .columns = {
                 &Row::type, &Row::name,
                 [](Row& row, std::string_view cell) {
                   TextCells pieces(cell, '|');
                   for (Row::Quality& quality : row.qualities) {
                     quality.maps = setOf(pieces.text());
                   }
                 },
                 [](Row& row, std::string_view cell) {
                   TextCells pieces(cell, '|');
                   for (Row::Quality& quality : row.qualities) {
                     quality.levelCap = static_cast<int32_t>(pieces.number());
                   }
                 },
                 [](Row& row, std::string_view cell) {
                   TextCells pieces(cell, '|');
                   for (Row::Quality& quality : row.qualities) {
                     engine::utf8::cut(pieces.text(), sizeof quality.name - 1).copy(quality.name, sizeof quality.name);
                   }
                 }},
             .key = &Row::type}) {}

const _SBusinessSkillBase* CBusinessSkillBaseData::GetBusinessSkillData(uint8_t type) const {
  return find(type, "CBusinessSkillBaseData::GetBusinessSkillData failed");
}

// Requirements "level#value|level#value|..." and costs "kind,id,count#kind,id,count|...", a piece for every quality.
CBusinessSkillLearnData::CBusinessSkillLearnData()
    : Table({.name = "CBusinessSkillLearnData",
             .width = 4,
             .columns = {&Row::type, &Row::name,
                         [](Row& row, std::string_view cell) {
                           TextCells pieces(cell, '|');
                           for (Row::Requirement& requirement : row.requirements) {
                             TextCells numbers(pieces.text(), '#');
                             requirement.level = static_cast<int16_t>(numbers.number());
                             requirement.value = static_cast<uint8_t>(numbers.number());
                           }
                         },
                         [](Row& row, std::string_view cell) {
                           TextCells pieces(cell, '|');
                           for (size_t quality = 0; quality < row.costs.size() / 2; quality++) {
                             TextCells costs(pieces.text(), '#');
                             for (size_t i = 0; i < 2; i++) {
                               TextCells numbers(costs.text(), ',');
                               Row::Cost& cost = row.costs[quality * 2 + i];
                               cost.kind = static_cast<uint8_t>(numbers.number());
                               cost.id = static_cast<int16_t>(numbers.number());
                               cost.count = static_cast<int32_t>(numbers.number());
                             }
                           }
                         }},
             .key = &Row::type}) {}

const _SBusinessSkillLearn* CBusinessSkillLearnData::GetBusinessSkillLearnData(uint8_t type) const {
  return find(type, "CBusinessSkillLearnData::GetBusinessSkillLearnData failed");
}

CBusinessMapData::CBusinessMapData()
    : Table({.name = "CBusinessMapData",
             .width = 8,
             .columns = {&Row::id, &Row::name, &Row::duration, &Row::value3,
                         [](Row& row, std::string_view cell) { readNumbers(cell, ',', row.skills); }, unreadText(5),
                         &Row::notice, &Row::tip},
             .key = &Row::id}) {}

const _SBusinessMap* CBusinessMapData::GetBusinessMapInfoById(int32_t mapId) const {
  return find(mapId, "CBusinessMapData::GetBusinessMapInfoById(int32_t mapId)[%d] failed");
}

const _SBusinessMap* CBusinessMapData::GetBusinessMapInfoByIndex(int32_t position) const {
  return position >= 0 && position < static_cast<int32_t>(index().size()) ? at(index()[position]) : nullptr;
}

bool CBusinessMapData::isHaveBusinessSkillType(const _SBusinessMap* map, uint8_t type) {
  return map && type != 0 && std::ranges::count(map->skills, type) > 0;
}

int32_t CBusinessMapData::GetBusinessMapNumber(uint8_t type) const {
  return static_cast<int32_t>(GetBusinessMaps(type).size());
}

std::vector<int32_t> CBusinessMapData::GetBusinessMaps(uint8_t type) const {
  std::vector<int32_t> maps;
  for (size_t i = 0; i < index().size(); i++) {
    const Row& row = rows()[index()[i]];
    if (isHaveBusinessSkillType(&row, type)) maps.push_back(row.id);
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
