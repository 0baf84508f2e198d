// Loading the configuration tables against reading their files and cutting them into cells, which no loader can do
// without; and a lookup against one in a std::map.

#include <algorithm>
#include <array>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <functional>
#include <map>
#include <string>
#include <vector>

#include "Classes/Core/CharBuffer.h"
#include "Classes/Data/Table.h"
#include "bench/Limit.h"
#include "engine/Files.h"

using namespace Halvorn;

namespace {

constexpr int kTables = 141, kRows = 2000, kRepetitions = 7;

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
               .columnCount = 30,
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
      for (int value = 0; value < 27; value++) {
        text += "^" + std::to_string(value % 3 ? 0 : row * value);
      }
    }
    engine::files::write(folder + fileName(t), text);
  }
}

// Runs both in turns, so that they meet the same weather, prints how the fastest of each compare, and tells whether the
// game's is fast enough.
bool compare(const char* what, const std::function<void()>& game, const std::function<void()>& floor, double allowed) {
  std::array<double, 2> best{1e9, 1e9};
  for (int repetition = 0; repetition < kRepetitions; repetition++) {
    for (const bool isFloor : {false, true}) {
      const auto start = std::chrono::steady_clock::now();
      (isFloor ? floor : game)();
      const std::chrono::duration<double, std::milli> taken = std::chrono::steady_clock::now() - start;
      best[isFloor] = std::min(best[isFloor], taken.count());
    }
  }
  return keepsTo(allowed, what, best[0], best[1]);
}

}  // namespace

int main() {
  std::string folder = std::filesystem::temp_directory_path() / "tables-XXXXXX";
  if (!mkdtemp(folder.data())) return 1;
  folder += "/";
  engine::files::setRoots({folder});
  writeTables(folder);

  size_t cellCount = 0;
  std::vector<SampleTable> tables(kTables);
  const auto load = [&] {
    g_CharBufer.clearBuffer();
    for (int t = 0; t < kTables; t++) {
      tables[t].LoadFromFile(fileName(t));
    }
  };
  const auto readAndCut = [&] {
    std::vector<std::string_view> cells;
    for (int t = 0; t < kTables; t++) {
      TextLines file;
      LoadFileToLinesAndriod(fileName(t), file);
      for (const std::string_view line : file.lines) {
        cells.clear();
        cellCount += static_cast<size_t>(ParseSToStringsAndriod(line, '^', cells));
      }
    }
  };
  const bool loadsFast = compare("Loading 141 tables of 2,000 rows", load, readAndCut, 1.3);

  const SampleTable& table = tables.front();
  std::map<int32_t, const Sample*> map;
  for (const Sample& row : table) {
    map[row.id] = &row;
  }
  std::vector<int32_t> ids;
  for (uint32_t i = 0; i < 1000000; i++) {
    ids.push_back(static_cast<int32_t>(i * 2654435761U % (kRows * 3)));
  }
  int64_t found = 0;
  const auto find = [&] {
    for (const int32_t id : ids) {
      found += table.find(id) != nullptr;
    }
  };
  const auto findInMap = [&] {
    for (const int32_t id : ids) {
      found -= map.contains(id);
    }
  };
  const bool findsFast = compare("A million lookups", find, findInMap, 1);

  std::filesystem::remove_all(folder);
  const bool isRight =
      cellCount == size_t{30} * kRows * kTables * kRepetitions + 3 * kTables * kRepetitions && found == 0;
  if (!isRight) std::printf("The tables do not hold what their files say\n");
  return isRight && loadsFast && findsFast ? 0 : 1;
}
