#pragma once

#include <algorithm>
#include <cstdint>
#include <cstdlib>
#include <source_location>
#include <string>
#include <utility>
#include <vector>

#include "Classes/Data/Columns.h"
#include "Classes/Data/Property.h"
#include "Classes/Data/TextTable.h"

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

// What all tables do alike, whatever their rows are.
class TableFile : public CProperty {
 public:
  // Which column counts are compared with the table's own; a difference is reported, and the row stays.
  enum class Check { Header, HeaderAndRows, None };

  struct Format {
    LoadLog log;
    uint32_t width;
    Check check;
    const char* checkText;
    std::vector<Column> columns;
    std::source_location where;
  };

  // A load replaces the rows. Those it replaces stay valid until the next load.
  bool LoadFromFile(const std::string& path) override;
  int LoadFromFileBin(const std::string& path) override;
  void RefreshFromFile(const std::string& path, bool text);

  const Format& format() const { return format_; }

 protected:
  explicit TableFile(Format format) : format_(std::move(format)) {}

  virtual void beginRows(size_t expected) = 0;
  virtual void* addRow() = 0;
  virtual void finishRow(bool whole) = 0;
  virtual void endRows(bool whole) = 0;

 private:
  Format format_;
};

// Rows by an integer of theirs.
class RowIndex {
 public:
  void add(int32_t key, size_t row) { entries_.push_back({key, static_cast<uint32_t>(row)}); }
  void sort(bool lastWins);
  void clear() { entries_.clear(); }

  // The row's position, or -1.
  int64_t find(int32_t key) const {
    const auto entry = std::ranges::lower_bound(entries_, key, {}, &Entry::key);
    return entry != entries_.end() && entry->key == key ? int64_t{entry->row} : -1;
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

// A configuration table: a row struct, the list of its columns, and lookups of one line.
//
//   struct _SRideBaseData { int32_t level, playerLevel, vipLevel, price; std::array<int32_t, 18> bonus; };
//
//   CRideBaseData::CRideBaseData()
//       : Table({.name = "CRideBaseData",
//                .width = 22,
//                .columns = {&Row::level, &Row::playerLevel, &Row::vipLevel, &Row::price, &Row::bonus},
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
  class Key {
   public:
    Key() = default;
    template <std::integral T>
    Key(T Row::*member) : read([member](const Row& row) { return static_cast<int32_t>(row.*member); }) {}
    std::function<int32_t(const Row&)> read;
  };

  struct Layout {
    const char* name;  // the class, for the log
    uint32_t width;    // columns of the file
    Columns<Row> columns;
    Key key = {};
    bool lastWins = false;               // of several rows with one key the last is found, not the first
    size_t fixedRows = 0;                // always this many rows, whatever the file has
    void (*prepare)(Row&) = nullptr;     // works out what no column holds
    bool (*keep)(const Row&) = nullptr;  // false drops the row
    Check check = Check::Header;
    const char* checkText = "Error!";
    LoadLog log = {};
    std::source_location where = std::source_location::current();
  };
  explicit Table(Layout layout);

  // The rows in the order of the file.
  const std::vector<Row>& rows() const { return rows_; }
  int32_t size() const { return static_cast<int32_t>(rows_.size()); }
  auto begin() const { return rows_.begin(); }
  auto end() const { return rows_.end(); }

  const Row* find(int32_t key, const Miss& miss = {}) const {
    const int64_t position = index_.find(key);
    return position >= 0 ? &rows_[position] : missed(miss, key);
  }
  const Row* at(int64_t position, const Miss& miss = {}) const {
    return position >= 0 && position < size() ? &rows_[position] : missed(miss, position);
  }
  // The first row of the file that passes the test.
  template <std::predicate<const Row&> Test>
  const Row* first(Test test) const {
    const auto row = std::ranges::find_if(rows_, test);
    return row != rows_.end() ? &*row : nullptr;
  }
  // The first row whose range from `low` to `high` holds the number.
  template <class T>
  const Row* around(T Row::*low, T Row::*high, int64_t number, const Miss& miss = {}) const {
    const Row* row = first([&](const Row& r) { return r.*low <= number && number <= r.*high; });
    return row ? row : missed(miss, number);
  }
  template <std::predicate<const Row&> Test>
  std::vector<const Row*> all(Test test) const {
    std::vector<const Row*> found;
    for (const Row& row : rows_) {
      if (test(row)) found.push_back(&row);
    }
    return found;
  }
  // One of the rows that pass the test, by chance.
  template <std::predicate<const Row&> Test>
  const Row* draw(Test test) const {
    const std::vector<const Row*> found = all(test);
    return found.empty() ? nullptr : found[static_cast<size_t>(lrand48()) % found.size()];
  }

 protected:
  // After every load; `whole` tells whether the file was read to its end.
  virtual void loaded(bool /*whole*/) {}

  const RowIndex& index() const { return index_; }

 private:
  static LoadLog logOf(const Layout& layout) {
    LoadLog log = layout.log;
    log.table = layout.name;
    return log;
  }
  static const Row* missed(const Miss& miss, int64_t key) {
    if (miss.log || miss.assertion) reportMiss(miss, key);
    return nullptr;
  }

  void beginRows(size_t expected) final {
    replaced_ = std::exchange(rows_, {});
    rows_.reserve(std::max(expected, fixedRows_));
    index_.clear();
  }
  void* addRow() final { return &rows_.emplace_back(blank_); }
  void finishRow(bool whole) final {
    if (prepare_) prepare_(rows_.back());
    if (!whole || (keep_ && !keep_(rows_.back()))) rows_.pop_back();
  }
  void endRows(bool whole) final;

  Row blank_{};
  Key key_;
  bool lastWins_;
  size_t fixedRows_;
  void (*prepare_)(Row&);
  bool (*keep_)(const Row&);

  std::vector<Row> rows_;
  std::vector<Row> replaced_;
  RowIndex index_;
};

template <class RowType>
Table<RowType>::Table(Layout layout)
    : TableFile(
          {logOf(layout), layout.width, layout.check, layout.checkText, std::move(layout.columns.list), layout.where}),
      key_(std::move(layout.key)),
      lastWins_(layout.lastWins),
      fixedRows_(layout.fixedRows),
      prepare_(layout.prepare),
      keep_(layout.keep) {
  for (const Column& column : format().columns) {
    if (column.kind == Column::Kind::Text) {
      *reinterpret_cast<const char**>(reinterpret_cast<char*>(&blank_) + column.offset) = "";
    }
  }
  rows_.assign(fixedRows_, blank_);
}

template <class RowType>
void Table<RowType>::endRows(bool whole) {
  if (fixedRows_) rows_.resize(fixedRows_, blank_);
  if (key_.read) {
    for (size_t i = 0; i < rows_.size(); i++)
      index_.add(key_.read(rows_[i]), i);
    index_.sort(lastWins_);
  }
  loaded(whole);
}

}  // namespace Halvorn
