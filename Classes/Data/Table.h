#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <source_location>
#include <span>
#include <string>
#include <vector>

#include "Classes/Data/Columns.h"
#include "Classes/Data/Property.h"
#include "Classes/Data/TextTable.h"
#include "engine/Device.h"

namespace Halvorn {

// What a lookup says when it finds nothing: a log line, which may have a %d for the key, and an assertion. Silent
// without both.
struct Miss {
  Miss() = default;
  Miss(const char* line, const char* failedCheck = nullptr,
       std::source_location lookup = std::source_location::current())
      : log(line), assertion(failedCheck), where(lookup) {}

  const char* log = nullptr;
  const char* assertion = nullptr;
  std::source_location where;
};
void reportMiss(const Miss& miss, int64_t key);

// Rows by a number of theirs.
class RowIndex {
 public:
  void add(int32_t key, size_t row) { entries_.push_back({key, static_cast<uint32_t>(row)}); }
  void sort(bool lastWins);  // of several rows with one key, keeps the last instead of the first
  void clear() { entries_.clear(); }

  // The row's position, or -1. A search whose steps do not depend on guessing a branch.
  int64_t find(int32_t key) const {
    const Entry* entry = entries_.data();
    for (size_t left = entries_.size(); left > 1;) {
      const size_t half = left / 2;
      entry += half * (entry[half - 1].key < key);
      left -= half;
    }
    return !entries_.empty() && entry->key == key ? int64_t{entry->row} : -1;
  }

  size_t size() const { return entries_.size(); }
  uint32_t operator[](size_t index) const { return entries_[index].row; }  // in the order of the keys

 private:
  struct Entry {
    int32_t key;
    uint32_t row;
  };
  std::vector<Entry> entries_;
};

// All that tables do alike, whatever their rows are: to it, a row is some bytes with fields at certain places.
class TableFile : public CProperty {
 public:
  // Which column counts are compared with the table's own; a difference is reported, and the row stays.
  enum class Check { Header, HeaderAndRows, None };
  // Tables without a text form leave the file alone, and count it as loaded or not.
  enum class TextForm { Read, Skipped, Refused };

  struct Format {
    const char* name;
    uint32_t width;
    std::vector<Column> columns;
    std::vector<Column> key;  // one column, or none
    bool lastWins;
    size_t fixedRows;
    void (*prepare)(void* row);
    bool (*keep)(const void* row);
    Check check;
    const char* checkText;
    LoadLog log;
    TextForm textForm;
    bool binaryMayLack;
    std::source_location where;
    size_t rowSize;
  };

  // A load replaces the rows. Those it replaces stay valid until the next load.
  bool LoadFromFile(const std::string& path) override;
  int LoadFromFileBin(const std::string& path) override;
  void RefreshFromFile(const std::string& path, bool text);

  const Format& format() const { return format_; }
  int32_t size() const { return static_cast<int32_t>(rowCount_); }

 protected:
  explicit TableFile(Format format);

  // After every load; `whole` tells whether the file was read to its end.
  virtual void loaded(bool /*whole*/) {}

  const RowIndex& index() const { return index_; }
  const std::byte* bytes() const { return rows_.data(); }

 private:
  void beginRows(size_t expected);
  std::byte* addRow();
  void finishRow(bool whole);
  void endRows(bool whole);

  Format format_;
  std::vector<std::byte> blankRow_;
  std::vector<std::byte> rows_, replacedRows_;
  size_t rowCount_ = 0;
  RowIndex index_;
};

// A configuration table: a row struct, the list of its columns, and lookups of one line.
//
//   struct _SRideBaseData { int32_t level, playerLevel, vipLevel, price; std::array<int32_t, 18> bonuses; };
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
template <class RowType>
class Table : public TableFile {
 public:
  using Row = RowType;

  // The number by which `find` finds a row.
  struct Key {
    Key() = default;
    template <std::integral T>
    Key(T Row::* member) : column(Columns<Row>({member}).list) {}

    std::vector<Column> column;
  };
  // Works out what no column holds. A lambda (Row&).
  struct Prepare {
    Prepare() = default;
    template <std::invocable<Row&> F>
    Prepare(F) : call([](void* row) { F{}(*static_cast<Row*>(row)); }) {}

    void (*call)(void* row) = nullptr;
  };
  // Tells which rows stay. A lambda (const Row&).
  struct Keep {
    Keep() = default;
    template <std::predicate<const Row&> F>
    Keep(F) : call([](const void* row) { return F{}(*static_cast<const Row*>(row)); }) {}

    bool (*call)(const void* row) = nullptr;
  };

  struct Layout {
    const char* name;  // the class, for the log
    uint32_t width;    // columns of the file
    Columns<Row> columns;
    Key key = {};
    bool lastWins = false;  // of several rows with one key the last is found, not the first
    size_t fixedRows = 0;   // always this many rows, whatever the file has
    Prepare prepare = {};
    Keep keep = {};
    Check check = Check::Header;
    const char* checkText = "Error!";
    LoadLog log = {};
    TextForm textForm = TextForm::Read;
    bool binaryMayLack = false;  // then a missing binary file counts as loaded
    std::source_location where = std::source_location::current();
  };
  explicit Table(const Layout& layout)
      : TableFile({layout.name, layout.width, layout.columns.list, layout.key.column, layout.lastWins, layout.fixedRows,
                   layout.prepare.call, layout.keep.call, layout.check, layout.checkText, layout.log, layout.textForm,
                   layout.binaryMayLack, layout.where, sizeof(Row)}) {}

  // The rows in the order of the file.
  std::span<const Row> rows() const { return {reinterpret_cast<const Row*>(bytes()), static_cast<size_t>(size())}; }
  const Row* begin() const { return rows().data(); }
  const Row* end() const { return begin() + size(); }

  const Row* find(int32_t key, const Miss& miss = {}) const {
    const int64_t position = index().find(key);
    return position >= 0 ? begin() + position : missed(miss, key);
  }
  const Row* at(int64_t position, const Miss& miss = {}) const {
    return position >= 0 && position < size() ? begin() + position : missed(miss, position);
  }
  // The first row of the file that passes the test.
  template <std::predicate<const Row&> Test>
  const Row* first(Test test) const {
    const Row* row = std::find_if(begin(), end(), test);
    return row != end() ? row : nullptr;
  }
  // The first row whose range from `low` to `high` holds the number.
  template <class T>
  const Row* around(T Row::* low, T Row::* high, int64_t number, const Miss& miss = {}) const {
    const Row* row = first([&](const Row& r) { return r.*low <= number && number <= r.*high; });
    return row ? row : missed(miss, number);
  }
  template <std::predicate<const Row&> Test>
  std::vector<const Row*> all(Test test) const {
    std::vector<const Row*> found;
    for (const Row& row : rows()) {
      if (test(row)) found.push_back(&row);
    }
    return found;
  }
  // One of the rows that pass the test, by chance.
  template <std::predicate<const Row&> Test>
  const Row* draw(Test test) const {
    const std::vector<const Row*> found = all(test);
    return found.empty() ? nullptr : found[engine::randomIndex(found.size())];
  }

 private:
  static const Row* missed(const Miss& miss, int64_t key) {
    if (miss.log || miss.assertion) reportMiss(miss, key);
    return nullptr;
  }
};

}  // namespace Halvorn
