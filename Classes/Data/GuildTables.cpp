/*
 * Tells the base class Table how the rows of the guild and trade tables are laid out, and looks up
 * single rows. Each constructor hands over the expected number of columns and their targets in the
 * order of the columns, which may differ from the order in the struct. The getters by id, level or
 * type pass the key to `find`, and a caller has to expect null for an unknown key. Cells that pack
 * a list into one column go through small parsers, which split nested lists at one separator per
 * level. The map queries build on one another, from the test of a single map to the list of ids
 * and its length.
 */
#include "Classes/Data/GuildTables.h"

#include "engine/Utf8.h"

namespace Halvorn {

// --- Check-in ---

CUnitedCheckinBasedata::CUnitedCheckinBasedata()
    : Table({.name = "CUnitedCheckinBasedata",
             .columnCount = 4,
             .columns = {&Row::vipLevel, &Row::checkins},
             .key = &Row::vipLevel}) {}

const _SUnitedCheckinBasedata* CUnitedCheckinBasedata::GetSUnitedCheckinBasedataByID(int32_t vipLevel) const {
  return find(vipLevel);
}

// This table has no key. GetSUnitedCheckinRewards returns the rows in table order, so a caller
// that takes a position as the kind of check-in depends on the order of the rows in the file.
CUnitedCheckinReward::CUnitedCheckinReward()
    : Table({.name = "CUnitedCheckinReward",
             .columnCount = 5,
             .columns = {&Row::unused0, &Row::price, &Row::unused2, &Row::contribution, &Row::experience}}) {}

// --- Levels, dungeon and exercise room ---

CUnitedBasedata::CUnitedBasedata()
    : Table({.name = "CUnitedBasedata",
             .columnCount = 4,
             .columns = {&Row::level, &Row::experience, &Row::members, &Row::officers},
             .key = &Row::level}) {}

const _SUnitedBasedata* CUnitedBasedata::GetSUnitedBasedataByID(int32_t level) const { return find(level); }

// An array takes one column per element: 8 single fields, 3 columns for `unused8` and 3 for
// `items` make up the 14 of `columnCount`.
CUnitedChapterBasedata::CUnitedChapterBasedata()
    : Table({.name = "CUnitedChapterBasedata",
             .columnCount = 14,
             .columns = {&Row::id, &Row::name, &Row::text, &Row::life, &Row::silver, &Row::contribution,
                         &Row::requiredStoryChapter, &Row::resetPrice, &Row::unused8, &Row::items},
             .key = &Row::id}) {}

const _SUnitedChapterBasedata* CUnitedChapterBasedata::GetSUnitedChapterBasedataByID(int32_t chapter) const {
  return find(chapter, "CUnitedChapterBasedata::GetSUnitedChapterBasedataByID[%d] failed");
}

// GetGHExerciseRoomMaxLevel takes the number of rows as the highest level. The file therefore has
// to contain the levels from 1 upwards without gaps.
CGHExerciseRoomData::CGHExerciseRoomData()
    : Table({.name = "CGHExerciseRoomData",
             .columnCount = 7,
             .columns = {&Row::level, &Row::guildLevel, &Row::buildPrice, &Row::playerLevelLimit, &Row::price,
                         &Row::experience, &Row::times},
             .key = &Row::level}) {}

const _SGHExerciseRoomData* CGHExerciseRoomData::GetGHExerciseRoomData(int32_t level) const {
  return find(level, "CGHExerciseRoomData::read data failed");
}

// --- Trade ---

namespace {

// Returns the numbers in a list such as "1,2,5" as a set.
std::bitset<256> parseSet(std::string_view list) {
  std::bitset<256> numbers;
  for (TextCells cells(list, ','); cells.hasMore();) {
    // The cast keeps the number within the 256 bits, because `set` throws for a higher position.
    // It also wraps: 257 would set bit 1.
    numbers.set(static_cast<uint8_t>(cells.readNumber()));
  }
  return numbers;
}

// The whole list stands in one cell, while a pointer to an array field would take one column per
// element. That's why such columns need a function.
constexpr auto readTypes = [](_SBusinessSkillRole& row, std::string_view cell) { row.types = parseSet(cell); };

}  // namespace

CBusinessSkillRoleData::CBusinessSkillRoleData()
    : Table(
          {.name = "CBusinessSkillRoleData", .columnCount = 2, .columns = {&Row::hero, readTypes}, .key = &Row::hero}) {
}

const _SBusinessSkillRole* CBusinessSkillRoleData::GetBusinessSkillRoleData(uint16_t heroId) const {
  return find(heroId, "CBusinessSkillRoleData::GetBusinessSkillRoleData failed");
}

// Unlike GetBusinessSkillRoleData, this passes no failure text to `find`, as a hero without a row
// is an ordinary answer here: he can't learn the skill. Each value of `type` fits into the 256
// bits, so the index needs no check.
bool CBusinessSkillRoleData::CheckRoleHaveSKill(uint16_t heroId, uint8_t type) const {
  const Row* row = find(heroId);
  return row && row->types[type];
}

namespace {

// Reads the permitted maps of each quality, such as "0|1|1,2|1,2,4".
constexpr auto readMapsOfQualities = [](_SBusinessSkillBase& row, std::string_view cell) {
  TextCells lists(cell, '|');
  for (auto& quality : row.qualities) {
    // Each pass takes the next list, so the position in the cell is the quality. In the example,
    // quality 2 gets the maps 1 and 2, and quality 3 gets 1, 2 and 4.
    quality.maps = parseSet(lists.readText());
  }
};

// Reads the highest skill level of each quality, such as "0|3|8|15".
constexpr auto readLevelCaps = [](_SBusinessSkillBase& row, std::string_view cell) {
  TextCells levels(cell, '|');
  for (auto& quality : row.qualities) {
    // This fills the same elements as readMapsOfQualities, again by position: in the example,
    // quality 2 gets the cap 8. Both cells have to list the qualities in the same order.
    quality.levelCap = static_cast<int32_t>(levels.readNumber());
  }
};

// Reads the name of each quality, such as "novice|expert|master".
constexpr auto readQualityNames = [](_SBusinessSkillBase& row, std::string_view cell) {
  TextCells names(cell, '|');
  for (auto& quality : row.qualities) {
    constexpr size_t kLongestName = sizeof quality.name - 1;  // leaves room for the null character
    // `copy` alone would stop after 9 bytes too, but it could cut a UTF-8 character of several
    // bytes in half. Nine bytes hold three characters of three bytes each.
    const std::string_view name = engine::utf8::truncated(names.readText(), kLongestName);
    name.copy(quality.name, kLongestName);  // the rest of the array is 0 already
  }
};

}  // namespace

CBusinessSkillBaseData::CBusinessSkillBaseData()
    : Table({.name = "CBusinessSkillBaseData",
             .columnCount = 5,
             .columns = {&Row::type, &Row::name, readMapsOfQualities, readLevelCaps, readQualityNames},
             .key = &Row::type}) {}

const _SBusinessSkillBase* CBusinessSkillBaseData::GetBusinessSkillData(uint8_t type) const {
  return find(type, "CBusinessSkillBaseData::GetBusinessSkillData failed");
}

namespace {

// Reads the requirement of each lesson, such as "18#0|20#0|25#0".
constexpr auto readRequirements = [](_SBusinessSkillLearn& row, std::string_view cell) {
  TextCells lessons(cell, '|');
  for (auto& requirement : row.requirements) {
    // The text of one lesson is split again: "18#0" gives the level 18, then the unused number.
    // Both numbers have to be read in this order, because each read moves on in the text.
    TextCells numbers(lessons.readText(), '#');
    requirement.level = static_cast<int16_t>(numbers.readNumber());
    requirement.unused = static_cast<uint8_t>(numbers.readNumber());
  }
};

// Returns a cost such as "1,502,5": kind, id and count.
_SBusinessSkillLearn::Cost parseCost(std::string_view text) {
  TextCells numbers(text, ',');
  _SBusinessSkillLearn::Cost cost{};
  // For "1,502,5" this yields kind 1, id 502 and count 5, that is, five items with the id 502.
  cost.kind = static_cast<uint8_t>(numbers.readNumber());
  cost.id = static_cast<int16_t>(numbers.readNumber());
  cost.count = static_cast<int32_t>(numbers.readNumber());
  return cost;
}

// Reads the two costs of each lesson, such as "6,0,5000#0,0,0|6,0,20000#1,502,5".
constexpr auto readCosts = [](_SBusinessSkillLearn& row, std::string_view cell) {
  TextCells lessons(cell, '|');
  for (size_t lesson = 0; lesson < row.requirements.size(); lesson++) {
    TextCells costs(lessons.readText(), '#');
    // Lesson n, counted from 0, owns the elements 2n and 2n + 1. In the example, the second lesson
    // puts 20000 silver into `costs[2]` and five items 502 into `costs[3]`. Code that reads
    // `costs` has to use the same formula.
    row.costs[2 * lesson] = parseCost(costs.readText());
    row.costs[2 * lesson + 1] = parseCost(costs.readText());
  }
};

}  // namespace

CBusinessSkillLearnData::CBusinessSkillLearnData()
    : Table({.name = "CBusinessSkillLearnData",
             .columnCount = 4,
             .columns = {&Row::type, &Row::name, readRequirements, readCosts},
             .key = &Row::type}) {}

const _SBusinessSkillLearn* CBusinessSkillLearnData::GetBusinessSkillLearnData(uint8_t type) const {
  return find(type, "CBusinessSkillLearnData::GetBusinessSkillLearnData failed");
}

namespace {

constexpr auto readSkills = [](_SBusinessMap& row, std::string_view cell) { readNumbers(cell, ',', row.skills); };

}  // namespace

// The argument of `unreadText` is a column number counted from 0: `readSkills` fills column 4,
// column 5 is skipped, and `notice` is column 6.
CBusinessMapData::CBusinessMapData()
    : Table({.name = "CBusinessMapData",
             .columnCount = 8,
             .columns = {&Row::id, &Row::name, &Row::duration, &Row::worth, readSkills, unreadText(5), &Row::notice,
                         &Row::tip},
             .key = &Row::id}) {}

const _SBusinessMap* CBusinessMapData::GetBusinessMapInfoById(int32_t mapId) const {
  return find(mapId, "CBusinessMapData::GetBusinessMapInfoById(int32_t mapId)[%d] failed");
}

const _SBusinessMap* CBusinessMapData::GetBusinessMapInfoByIndex(int32_t position) const {
  const std::vector<const Row*> maps = rowsByKey();
  // `position` is signed, so both ends need a check. With three maps, 0 to 2 are valid, while -1
  // and 3 lead to null.
  const bool exists = position >= 0 && position < std::ssize(maps);
  return exists ? maps[static_cast<size_t>(position)] : nullptr;
}

bool CBusinessMapData::isHaveBusinessSkillType(const _SBusinessMap* map, uint8_t type) {
  constexpr uint8_t kNoSkill = 0;  // fills the free places of `skills`
  // Without the test for 0, a map with fewer than five skills would match type 0 through its free
  // places.
  if (!map || type == kNoSkill) return false;
  return std::ranges::count(map->skills, type) > 0;
}

// Counting the list itself keeps the number in step with GetBusinessMaps. Each call goes through
// all maps again.
int32_t CBusinessMapData::GetBusinessMapNumber(uint8_t type) const {
  return static_cast<int32_t>(GetBusinessMaps(type).size());
}

std::vector<int32_t> CBusinessMapData::GetBusinessMaps(uint8_t type) const {
  std::vector<int32_t> mapIds;
  // The order of `rowsByKey` makes the ids ascend. Because maps without the skill are left out, a
  // position in the result isn't a position for GetBusinessMapInfoByIndex.
  for (const Row* map : rowsByKey()) {
    if (isHaveBusinessSkillType(map, type)) mapIds.push_back(map->id);
  }
  return mapIds;
}

namespace {

constexpr auto readMaps = [](_SSociatyConvoyData& row, std::string_view cell) { readNumbers(cell, ',', row.maps); };

}  // namespace

CSociatyConvoyData::CSociatyConvoyData()
    : Table({.name = "CSociatyConvoyData",
             .columnCount = 4,
             .columns = {&Row::level, &Row::guildLevel, &Row::price, readMaps},
             .key = &Row::level}) {}

const _SSociatyConvoyData* CSociatyConvoyData::GetSociatyConvoyData(int32_t level) const {
  return find(level, "CSociatyConvoyData::GetSociatyConvoyData(int32_t convoyLevel)[%d] failed");
}

CBusinessVipData::CBusinessVipData()
    : Table({.name = "CBusinessVipData",
             .columnCount = 3,
             .columns = {&Row::vipLevel, &Row::members, &Row::teams},
             .key = &Row::vipLevel}) {}

const _SBusinessVipData* CBusinessVipData::GetBusinessVipData(int32_t vipLevel) const {
  return find(vipLevel, "CBusinessVipData::GetBusinessVipData(int32_t vipLevel)[%d] failed");
}

}  // namespace Halvorn
