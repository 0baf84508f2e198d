#pragma once

#include <algorithm>
#include <concepts>
#include <cstddef>
#include <cstdint>
#include <optional>
#include <source_location>
#include <span>
#include <vector>

#include "Classes/Data/Columns.h"
#include "Classes/Data/TableFile.h"
#include "Classes/Data/TextTable.h"
#include "engine/Device.h"

namespace Halvorn {

// Report of a lookup that finds no row: an error in the log, a failed assertion, or both. An empty report is
// silent.
struct MissReport {
  MissReport() = default;
  MissReport(const char* logLine, const char* assertion = nullptr,
             std::source_location lookup = std::source_location::current())
      : logLine(logLine), assertion(assertion), lookup(lookup) {}

  const char* logLine = nullptr;    // a %d in it stands for the key
  const char* assertion = nullptr;  // text of the failed assertion
  std::source_location lookup;      // place that the failed assertion names
};

// First argument for a MissReport that only fails an assertion.
constexpr const char* kNoLogLine = nullptr;

// Reports that a lookup has found no row for the key. Does nothing if the report is empty.
void reportMiss(const MissReport& report, int64_t key);

// Configuration table: rows of one type, which are loaded from a file. A new table needs a struct for its rows and a
// class. The constructor of the class describes the file, and its functions find rows:
//
//   struct _SRideBaseData {
//     int32_t level, playerLevel, vipLevel, price;
//     std::array<int32_t, 18> bonuses;
//   };
//
//   class CRideBaseData : public Table<_SRideBaseData> { ... };
//
//   CRideBaseData::CRideBaseData()
//       : Table({.name = "CRideBaseData",
//                .columnCount = 22,
//                .columns = {&Row::level, &Row::playerLevel, &Row::vipLevel, &Row::price, &Row::bonuses},
//                .key = &Row::level}) {}
//
//   const _SRideBaseData* CRideBaseData::GetSRideBaseData(int32_t level) const {
//     return find(level, "CRideBaseData::GetSRideBaseData[%d] failed");
//   }
//
// A field such as `unused3` has no known meaning, and nothing uses it. The number is the index of its column in the
// file, or of its first column if the field is an array.
template <class RowType>
class Table : public TableFile {
 public:
  using Row = RowType;

  // --- Types of members of Layout. TableFile treats rows as bytes. These types convert a field or a lambda of a table
  // to the form that TableFile needs. A lambda can't have captures, because it is created anew for each call.

  // Integer field of a row.
  struct Key {
    Key() = default;
    template <std::integral T>
    Key(T Row::* field) {
      static_assert(sizeof(T) <= sizeof(int32_t), "RowIndex has keys of 32 bits");
      const Columns<Row> columnOfField({field});
      column = columnOfField.list.front();
    }

    std::optional<Column> column;
  };

  // Function that changes a row. It is written as a lambda with the parameter Row&.
  struct RowFunction {
    RowFunction() = default;
    template <std::invocable<Row&> Lambda>
    RowFunction(Lambda) : call([](void* row) { Lambda{}(*static_cast<Row*>(row)); }) {}

    void (*call)(void* row) = nullptr;
  };

  // Condition for a row. It is written as a lambda with the parameter const Row& that returns a bool.
  struct RowTest {
    RowTest() = default;
    template <std::predicate<const Row&> Lambda>
    RowTest(Lambda) : call([](const void* row) { return Lambda{}(*static_cast<const Row*>(row)); }) {}

    bool (*call)(const void* row) = nullptr;
  };

  // --- Definition of a table

  // Description of a table and its file. Only the first three members are required.
  struct Layout {
    const char* name;      // class name for the log
    uint32_t columnCount;  // number of columns in the file
    Columns<Row> columns;

    // Field by which find() finds a row. If several rows have the same key, find() returns the last of them if
    // `lastDuplicateWins` is set, else the first.
    Key key = {};
    bool lastDuplicateWins = false;

    // Number of rows that the table always has, or 0 for as many as the file has. If the file has more rows, the last
    // ones are ignored. If it has fewer, the missing rows have the value 0 in all fields, and empty texts.
    size_t fixedRows = 0;

    // Called for each row after its cells were read. Sets fields that have no column, or changes others.
    RowFunction completeRow = {};

    // Called after `completeRow`. Returns whether the row stays in the table.
    RowTest keepsRow = {};

    // Numbers in a text file that must be equal to `columnCount`. If one isn't, an assertion with the text `checkText`
    // fails.
    ColumnCheck columnCheck = ColumnCheck::Header;
    const char* checkText = "Error!";

    LoadLog log = {};

    TextLoading textLoading = TextLoading::Normal;
    bool isBinaryFileOptional = false;  // LoadFromFileBin succeeds without a file

    std::source_location definition = std::source_location::current();  // location that failed checks report
  };

  explicit Table(const Layout& layout)
      : TableFile({.name = layout.name,
                   .columnCount = layout.columnCount,
                   .columns = layout.columns.list,
                   .key = layout.key.column,
                   .lastDuplicateWins = layout.lastDuplicateWins,
                   .fixedRows = layout.fixedRows,
                   .completeRow = layout.completeRow.call,
                   .keepsRow = layout.keepsRow.call,
                   .columnCheck = layout.columnCheck,
                   .checkText = layout.checkText,
                   .log = layout.log,
                   .textLoading = layout.textLoading,
                   .isBinaryFileOptional = layout.isBinaryFileOptional,
                   .definition = layout.definition,
                   .rowSize = sizeof(Row)}) {}

  // --- All rows

  // These functions give access to the rows in the order of the file.
  std::span<const Row> rows() const { return {reinterpret_cast<const Row*>(rowBytes()), static_cast<size_t>(size())}; }
  const Row* begin() const { return rows().data(); }
  const Row* end() const { return begin() + size(); }

  // Returns the rows in ascending order of their keys. If several rows have the same key, contains only the one that
  // find() returns.
  std::vector<const Row*> rowsByKey() const {
    std::vector<const Row*> sortedRows;
    for (const RowIndex::Entry& entry : index().entries()) {
      sortedRows.push_back(begin() + entry.position);
    }
    return sortedRows;
  }

  // --- Lookups. They return null if there is no such row. Those with the parameter `report` then make this report.

  // Returns the row with the given key.
  const Row* find(int32_t key, const MissReport& report = {}) const {
    const int64_t position = index().find(key);
    if (position >= 0) return begin() + position;

    reportMiss(report, key);
    return nullptr;
  }

  // Returns the row at the given position, counted from 0.
  const Row* at(int64_t position, const MissReport& report = {}) const {
    if (position >= 0 && position < size()) return begin() + position;

    reportMiss(report, position);
    return nullptr;
  }

  // Returns the row with the given number, counted from 1.
  const Row* atNumber(int64_t number, const MissReport& report = {}) const {
    if (number >= 1 && number <= size()) return begin() + (number - 1);

    reportMiss(report, number);
    return nullptr;
  }

  // Returns the first row that passes a test.
  template <std::predicate<const Row&> Test>
  const Row* findFirst(Test test) const {
    const Row* row = std::find_if(begin(), end(), test);
    return row != end() ? row : nullptr;
  }

  // Returns the first row whose range contains a number. The fields `low` and `high` are the ends of the range.
  template <class T>
  const Row* findByRange(T Row::* low, T Row::* high, int64_t number, const MissReport& report = {}) const {
    const Row* row = findFirst([&](const Row& each) { return each.*low <= number && number <= each.*high; });
    if (!row) reportMiss(report, number);
    return row;
  }

  // Returns all rows that pass a test.
  template <std::predicate<const Row&> Test>
  std::vector<const Row*> findAll(Test test) const {
    std::vector<const Row*> found;
    for (const Row& row : rows()) {
      if (test(row)) found.push_back(&row);
    }
    return found;
  }

  // Returns a random row among those that pass a test.
  template <std::predicate<const Row&> Test>
  const Row* findRandom(Test test) const {
    const std::vector<const Row*> candidates = findAll(test);
    return candidates.empty() ? nullptr : candidates[engine::randomIndex(candidates.size())];
  }
};

}  // namespace Halvorn
