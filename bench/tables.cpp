// Loading the configuration tables against reading their files and cutting them into cells, which no loader can do
// without; and a lookup against one in a std::map.

#include <algorithm>
#include <array>
#include <chrono>
#include <cstdio>
#include <filesystem>
#include <functional>
#include <map>
#include <string>
#include <vector>

#include "Classes/Data/Table.h"
#include "engine/Files.h"

using namespace Halvorn;

namespace {

constexpr int kTables = 141, kRows = 2000, kRounds = 7;

// As wide as an item template, with texts like those of the game.
struct Sample {
  int32_t id;
  char name[24];
  const char* description;
  std::array<int32_t, 27> values;
};

struct SampleTable : Table<Sample> {
  SampleTable()
      : Table({.name = "Sample",
               .width = 30,
               .columns = {&Row::id, &Row::name, &Row::description, &Row::values},
               .key = &Row::id}) {}
};

std::string fileName(int table) { return "table" + std::to_string(table) + ".txt"; }

void writeTables(const std::string& folder) {
  for (int t = 0; t < kTables; t++) {
    std::string text =
        "\xEF\xBB\xBF"
        "1^" +
        std::to_string(kRows) + "^30";
    for (int row = 0; row < kRows; row++) {
      text += "\n" + std::to_string(row * 3 + t) + "^寒江剑^寒江水里浸过三冬，出鞘时有一声极轻的叹息。";
      for (int value = 0; value < 27; value++)
        text += "^" + std::to_string(value % 3 ? 0 : row * value);
    }
    engine::files::write(folder + fileName(t), text);
  }
}

// The shortest of several rounds, in seconds.
double fastest(const std::function<void()>& run) {
  double best = 1e9;
  for (int round = 0; round < kRounds; round++) {
    const auto start = std::chrono::steady_clock::now();
    run();
    best = std::min(best, std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
  }
  return best;
}

void print(const char* what, double ours, double floor, double allowed) {
  std::printf("%-40s %9.3f ms against %9.3f ms: %.2f (at most %.1f)\n", what, ours * 1e3, floor * 1e3, ours / floor,
              allowed);
}

}  // namespace

int main() {
  const std::filesystem::path folder = std::filesystem::temp_directory_path() / "halvorn-bench-tables";
  std::filesystem::create_directories(folder);
  engine::files::setRoots({folder});
  writeTables(folder.string() + "/");

  size_t cellCount = 0;
  const double cutting = fastest([&] {
    std::vector<std::string_view> cells;
    for (int t = 0; t < kTables; t++) {
      TextLines file;
      LoadFileToLinesAndriod(fileName(t), file);
      for (const std::string_view line : file.lines) {
        cells.clear();
        cellCount += static_cast<size_t>(ParseSToStringsAndriod(line, '^', cells));
      }
    }
  });
  std::vector<SampleTable> tables(kTables);
  const double loading = fastest([&] {
    for (int t = 0; t < kTables; t++)
      tables[t].LoadFromFile(fileName(t));
  });
  print("load 141 tables of 2,000 rows", loading, cutting, 2);

  const SampleTable& table = tables.front();
  std::map<int32_t, const Sample*> map;
  for (const Sample& row : table)
    map[row.id] = &row;
  std::vector<int32_t> ids;
  for (uint32_t i = 0; i < 1000000; i++)
    ids.push_back(static_cast<int32_t>(i * 2654435761U % (kRows * 3)));
  int64_t found = 0;
  const double finding = fastest([&] {
    for (const int32_t id : ids)
      found += table.find(id) != nullptr;
  });
  const double mapping = fastest([&] {
    for (const int32_t id : ids)
      found += map.find(id) != map.end();
  });
  print("a million lookups, a third of them hits", finding, mapping, 1);

  std::filesystem::remove_all(folder);
  return cellCount > 0 && found > 0 ? 0 : 1;
}
