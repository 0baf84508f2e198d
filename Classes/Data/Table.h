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

// What a lookup reports if it finds no row: an error in the log, a failed assertion, or both. An empty report is
// silent.
struct MissReport {
  MissReport() = default;
  MissReport(const char* logLine, const char* assertion = nullptr,
             std::source_location lookup = std::source_location::current())
      : logLine(logLine), assertion(assertion), lookup(lookup) {}

  const char* logLine = nullptr;  // a %d stands for the key
  const char* assertion = nullptr;
  std::source_location lookup;  // the place that the assertion names
};

// Writes the report of a lookup that has found no row for the key.
void reportMiss(const MissReport& report, int64_t key);

// Configuration table. Each table has a struct for its rows, a class with a few lookups, and a list of its columns:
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
//                .width = 22,
//                .columns = {&Row::level, &Row::playerLevel, &Row::vipLevel, &Row::price, &Row::bonuses},
//                .key = &Row::level}) {}
//
//   const _SRideBaseData* CRideBaseData::GetSRideBaseData(int32_t level) const {
//     return find(level, "CRideBaseData::GetSRideBaseData[%d] failed");
//   }
//
// In row structs, fields with names such as `value3` or `values4` store column 3 of the file, or the columns from 4 on.
// Their meaning is unknown, unless a comment says otherwise.
template <class RowType>
class Table : public TableFile {
 public:
  using Row = RowType;

  // --- Types of some members of Layout. They convert a field or a lambda to the form that TableFile expects, which
  // doesn't depend on the type of the rows. The lambdas must not have captures.

  // Integer field of a row.
  struct Key {
    Key() = default;
    template <std::integral T>
    Key(T Row::* field) : column(Columns<Row>({field}).list.front()) {
      static_assert(sizeof(T) <= sizeof(int32_t), "RowIndex has keys of 32 bits");
    }

    std::optional<Column> column;
  };

  // Lambda with the parameter Row&.
  struct RowFunction {
    RowFunction() = default;
    template <std::invocable<Row&> Function>
    RowFunction(Function) : call([](void* row) { Function{}(*static_cast<Row*>(row)); }) {}

    void (*call)(void* row) = nullptr;
  };

  // Lambda with the parameter const Row& that returns a bool.
  struct RowTest {
    RowTest() = default;
    template <std::predicate<const Row&> Test>
    RowTest(Test) : call([](const void* row) { return Test{}(*static_cast<const Row*>(row)); }) {}

    bool (*call)(const void* row) = nullptr;
  };

  // --- Definition of a table

  // Description of a table and its file. Only the first three members are required.
  struct Layout {
    const char* name;  // the class, for the log
    uint32_t width;    // number of columns
    Columns<Row> columns;

    // Field by which find() finds a row. If several rows have the same key, it returns the first one, or the last one
    // if `lastWins` is set.
    Key key = {};
    bool lastWins = false;

    // If this isn't 0, the table always has exactly this number of rows. Further rows of the file are ignored, and
    // missing ones are blank.
    size_t fixedRows = 0;

    // Called for each new row. Computes the fields that have no column.
    RowFunction prepare = {};

    // Called after `prepare`. Returns whether the row stays in the table.
    RowTest keep = {};

    // Checks of the number of columns, and the text of the assertion if one fails.
    Check check = Check::Header;
    const char* checkText = "Error!";

    LoadLog log = {};

    TextForm textForm = TextForm::Read;
    bool isBinaryFileOptional = false;  // a missing binary file counts as loaded

    std::source_location definition = std::source_location::current();  // named by failed checks
  };
  explicit Table(const Layout& layout)
      : TableFile({.name = layout.name,
                   .width = layout.width,
                   .columns = layout.columns.list,
                   .key = layout.key.column,
                   .lastWins = layout.lastWins,
                   .fixedRows = layout.fixedRows,
                   .completeRow = layout.prepare.call,
                   .keepsRow = layout.keep.call,
                   .check = layout.check,
                   .checkText = layout.checkText,
                   .log = layout.log,
                   .textForm = layout.textForm,
                   .isBinaryFileOptional = layout.isBinaryFileOptional,
                   .definition = layout.definition,
                   .rowSize = sizeof(Row)}) {}

  // --- Access to the rows. They have the same order as in the file.

  std::span<const Row> rows() const { return {reinterpret_cast<const Row*>(bytes()), static_cast<size_t>(size())}; }
  const Row* begin() const { return rows().data(); }
  const Row* end() const { return begin() + size(); }

  // --- Lookups. They return null if there is no such row. Some of them can report that.

  // Returns the row with the given key.
  const Row* find(int32_t key, const MissReport& report = {}) const {
    const int64_t position = index().find(key);
    if (position < 0) return missing(key, report);
    return begin() + position;
  }

  // Returns the row at the given position, from 0.
  const Row* at(int64_t position, const MissReport& report = {}) const {
    if (position < 0 || position >= size()) return missing(position, report);
    return begin() + position;
  }

  // Returns the first row that passes a test.
  template <std::predicate<const Row&> Test>
  const Row* first(Test test) const {
    const Row* row = std::find_if(begin(), end(), test);
    return row != end() ? row : nullptr;
  }

  // Returns the first row with row.*low <= number <= row.*high.
  template <class T>
  const Row* around(T Row::* low, T Row::* high, int64_t number, const MissReport& report = {}) const {
    const Row* row = first([&](const Row& each) { return each.*low <= number && number <= each.*high; });
    return row ? row : missing(number, report);
  }

  // Returns all rows that pass a test.
  template <std::predicate<const Row&> Test>
  std::vector<const Row*> all(Test test) const {
    std::vector<const Row*> found;
    for (const Row& row : rows()) {
      if (test(row)) found.push_back(&row);
    }
    return found;
  }

  // Returns a random row among those that pass a test.
  template <std::predicate<const Row&> Test>
  const Row* draw(Test test) const {
    const std::vector<const Row*> candidates = all(test);
    return candidates.empty() ? nullptr : candidates[engine::randomIndex(candidates.size())];
  }

 private:
  // Reports that a lookup has found no row, and returns null.
  static const Row* missing(int64_t key, const MissReport& report) {
    const bool isSilent = !report.logLine && !report.assertion;
    if (!isSilent) reportMiss(report, key);
    return nullptr;
  }
};

}  // namespace Halvorn
