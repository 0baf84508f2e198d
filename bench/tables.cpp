// Measures how long the game needs to load its configuration tables, and how long to find rows by their id. The
// baseline for loading only reads the files and splits them into cells. The baseline for finding is a std::map.

#include <algorithm>
#include <array>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <functional>
#include <limits>
#include <map>
#include <string>
#include <vector>

#include "Classes/Core/CharBuffer.h"
#include "Classes/Data/Table.h"
#include "bench/Baseline.h"
#include "engine/Files.h"

using namespace Halvorn;

namespace {

constexpr int kTables = 141;
constexpr int kRows = 2000;
constexpr int kRepetitions = 7;
constexpr int kNumberColumns = 27;
constexpr int kColumns = kNumberColumns + 3;

// Row of the sample tables. It has as many columns as a row of the item table, and similar texts.
struct Sample {
  int32_t id;
  char name[24];
  const char* description;
  std::array<int32_t, kNumberColumns> values;
};

struct SampleTable : Table<Sample> {
  SampleTable()
      : Table({.name = "Sample",
               .columnCount = kColumns,
               .columns = {&Row::id, &Row::name, &Row::description, &Row::values},
               .key = &Row::id}) {}
};

std::string fileName(int table) { return "table" + std::to_string(table) + ".txt"; }

void writeTables(const std::string& folder) {
  for (int table = 0; table < kTables; ++table) {
    const std::string byteOrderMark = "\xEF\xBB\xBF";
    std::string text = byteOrderMark + "1^" + std::to_string(kRows) + "^" + std::to_string(kColumns);
    for (int row = 0; row < kRows; ++row) {
      text += "\n" + std::to_string(row * 3 + table) + "^寒江剑^寒江水里浸过三冬，出鞘时有一声极轻的叹息。";
      for (int column = 0; column < kNumberColumns; ++column) {
        text += "^" + std::to_string(column % 3 ? 0 : row * column);
      }
    }
    engine::files::write(folder + fileName(table), text);
  }
}

double measureMilliseconds(const std::function<void()>& work) {
  const auto start = std::chrono::steady_clock::now();
  work();
  return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
}

// Runs both functions several times, and compares the fastest run of each. They run alternately, so that a busy machine
// slows down both. Returns whether the ratio is at most `highestRatio`.
bool compare(const char* work, const std::function<void()>& game, const std::function<void()>& baseline,
             double highestRatio) {
  double gameTime = std::numeric_limits<double>::max();
  double baselineTime = std::numeric_limits<double>::max();
  for (int repetition = 0; repetition < kRepetitions; ++repetition) {
    gameTime = std::min(gameTime, measureMilliseconds(game));
    baselineTime = std::min(baselineTime, measureMilliseconds(baseline));
  }
  return checkRatio(highestRatio, work, gameTime, baselineTime);
}

// Loads the tables. Returns whether that is fast enough, and whether the baseline has found all cells.
bool checkLoading(std::vector<SampleTable>& tables) {
  const auto load = [&] {
    g_CharBufer.clearBuffer();
    for (int i = 0; i < kTables; ++i) {
      tables[i].LoadFromFile(fileName(i));
    }
  };
  size_t cellCount = 0;  // in all repetitions
  const auto splitIntoCells = [&] {
    std::vector<std::string_view> cells;
    for (int i = 0; i < kTables; ++i) {
      TextLines file;
      LoadFileToLinesAndriod(fileName(i), file);
      for (const std::string_view line : file.lines) {
        cells.clear();
        cellCount += static_cast<size_t>(ParseSToStringsAndriod(line, '^', cells));
      }
    }
  };
  const bool isFastEnough = compare("Loading 141 tables of 2,000 rows", load, splitIntoCells, 1.3);

  constexpr size_t kCellsInFirstLine = 3;
  constexpr size_t kCellsPerTable = kCellsInFirstLine + size_t{kColumns} * kRows;
  const bool isCountRight = cellCount == kCellsPerTable * kTables * kRepetitions;
  if (!isCountRight) std::printf("The baseline has found a wrong number of cells\n");
  return isFastEnough && isCountRight;
}

// Looks up a million ids, of which a third exists. Returns whether that is fast enough, and whether the table and the
// baseline have found the same number of ids.
bool checkFinding(const SampleTable& table) {
  std::map<int32_t, const Sample*> map;
  for (const Sample& row : table) {
    map[row.id] = &row;
  }
  std::vector<int32_t> ids;
  for (uint32_t i = 0; i < 1000000; ++i) {
    ids.push_back(static_cast<int32_t>(i * 2654435761U % (kRows * 3)));  // ids in a mixed order
  }

  int64_t foundInTable = 0, foundInMap = 0;
  const auto findInTable = [&] {
    for (const int32_t id : ids) {
      if (table.find(id)) ++foundInTable;
    }
  };
  const auto findInMap = [&] {
    for (const int32_t id : ids) {
      if (map.contains(id)) ++foundInMap;
    }
  };
  const bool isFastEnough = compare("A million lookups", findInTable, findInMap, 1);
  if (foundInTable != foundInMap) std::printf("The table and the map have found different ids\n");
  return isFastEnough && foundInTable == foundInMap;
}

}  // namespace

int main() {
  std::string folder = std::filesystem::temp_directory_path() / "tables-XXXXXX";
  if (!mkdtemp(folder.data())) return 1;
  folder += "/";
  engine::files::setRoots({folder});
  writeTables(folder);

  std::vector<SampleTable> tables(kTables);
  const bool isLoadingGood = checkLoading(tables);
  const bool isFindingGood = checkFinding(tables.front());
  std::filesystem::remove_all(folder);
  return isLoadingGood && isFindingGood ? 0 : 1;
}
