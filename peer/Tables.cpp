#include "peer/Tables.h"

#include <cstdlib>
#include <fstream>
#include <sstream>
#include <string>

namespace peer {
namespace {

// One line of a table, cut at "^".
class Row {
 public:
  explicit Row(const std::string& line) {
    std::istringstream cells(line);
    for (std::string cell; std::getline(cells, cell, '^');)
      cells_.push_back(cell);
  }

  // 0 where there is no number.
  int number(size_t column) const { return static_cast<int>(decimal(column)); }
  double decimal(size_t column) const {
    return column < cells_.size() ? std::strtod(cells_[column].c_str(), nullptr) : 0;
  }
  // Those numbers of `count` columns, every `step`th, that are not 0.
  std::vector<int> numbers(size_t column, size_t count, size_t step = 1) const {
    std::vector<int> result;
    for (size_t i = 0; i < count; ++i) {
      if (const int value = number(column + i * step)) result.push_back(value);
    }
    return result;
  }

 private:
  std::vector<std::string> cells_;
};

// The lines after the first, which only counts them.
std::vector<Row> rows(const std::filesystem::path& content, const char* table) {
  std::ifstream file(content / "data" / table);
  std::vector<Row> result;
  std::string line;
  std::getline(file, line);
  while (std::getline(file, line)) {
    if (line.find_first_not_of("\r ") != line.npos) result.emplace_back(line);
  }
  return result;
}

void addDefaultHeroes(Tables& tables) {
  constexpr std::array<double, 7> kBase{12, 10, 8, 6, 5, 5, 5}, kGrowth{3, 2, 2, 1, 1, 1, 1};
  for (int id = 1; id <= 3; ++id)
    tables.heroes[id] = {1, kBase, kGrowth};
  for (int id = 10; id <= 15; ++id)
    tables.heroes[id] = {id == 10 ? 1 : 5 * (id - 8), kBase, kGrowth};
}

// The three tables name each other's rows, so they are made up together.
void addDefaultCampaign(Tables& tables) {
  tables.monsters = {{1001, {1, {}}}, {1002, {1, {}}}, {1003, {2, {}}}};
  tables.missions = {{101, {60, 50, 1, {1001, 1002}}},
                     {102, {60, 50, 1, {1001, 1002, 1003}}},
                     {103, {70, 60, 1, {1003}}},
                     {110, {150, 200, 1, {1003}}}};
  tables.chapters = {{1, {1, 20, 110, {101, 102, 103}}}, {2, {2, 20, 110, {102, 103}}}};
  tables.drops = {{1, {{Tables::Drop::Item, 500}, {Tables::Drop::Item, 601}, {Tables::Drop::Item, 602}}}};
  tables.keys = {{601, 602}};
}

}  // namespace

Tables Tables::load(const std::filesystem::path& content) {
  Tables tables;
  for (const Row& row : rows(content, "HeroBaseData.txt")) {
    Hero& hero = tables.heroes[row.number(0)];
    hero.openLevel = row.number(9);
    for (size_t i = 0; i < hero.base.size(); ++i) {
      hero.base[i] = row.decimal(11 + 2 * i) / 100;
      hero.growth[i] = row.decimal(12 + 2 * i) / 100;
    }
  }
  for (const Row& row : rows(content, "MonsterBaseData.txt")) {
    tables.monsters[row.number(0)] = {row.number(12), row.numbers(5, 5)};
  }
  for (const Row& row : rows(content, "SkillBaseData.txt")) {
    tables.skills[row.number(0)] = {row.number(17), row.number(30)};
  }
  for (const Row& row : rows(content, "MissionBaseData.txt")) {
    tables.missions[row.number(0)] = {row.number(9), row.number(11), row.number(14), row.numbers(20, 8, 3)};
  }
  for (const Row& row : rows(content, "StoryBaseData.txt")) {
    tables.chapters[row.number(0)] = {row.number(3), row.number(7), row.number(12), row.numbers(14, 20)};
  }
  for (const Row& row : rows(content, "DesignDrop.txt")) {
    std::vector<Drop>& drops = tables.drops[row.number(0)];
    for (int i = 0; i < row.number(1); ++i) {
      const Drop drop{row.number(2 + 4 * i), row.number(3 + 4 * i)};
      if (drop.kind == Drop::Item || drop.kind == Drop::Equipment) drops.push_back(drop);
    }
  }
  for (const Row& row : rows(content, "ItemBaseData.txt")) {
    if (const int key = row.number(28)) tables.keys[row.number(0)] = key;
  }
  for (const Row& row : rows(content, "PlayerBaseData.txt"))
    tables.experienceForLevel.push_back(row.number(1));
  for (const Row& row : rows(content, "Fastbattlebuyvip.txt"))
    tables.quickBattles.push_back({row.number(1), row.number(2)});
  for (const Row& row : rows(content, "Fastbattlebuy.txt"))
    tables.quickBattlePrices.push_back(row.number(1));

  if (tables.heroes.empty()) addDefaultHeroes(tables);
  if (tables.skills.empty()) tables.skills = {{100, {Skill::Damage, 20}}, {120, {Skill::Healing, 30}}};
  if (tables.monsters.empty() || tables.missions.empty() || tables.chapters.empty()) addDefaultCampaign(tables);
  if (tables.quickBattles.empty()) tables.quickBattles = {{2, 1}};
  if (tables.quickBattlePrices.empty()) tables.quickBattlePrices = {20};
  while (tables.experienceForLevel.size() < kHighestLevel) {
    tables.experienceForLevel.push_back(100 * static_cast<int>(tables.experienceForLevel.size() + 1));
  }
  return tables;
}

}  // namespace peer
