#pragma once

#include <cstdint>
#include <deque>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

#include "vmlib/MemStream.h"

// Reads tables from binary files. Each column of such a table has a name and a type. One column contains the keys by
// which the rows are found. Main thread only.
namespace VM {

// Value of a cell in a table.
using LPCValue = std::variant<int32_t, bool, float, std::string>;

// A row of a table.
class ExcelRow {
 public:
  // Position of each column, by its name.
  using Columns = std::map<std::string, size_t, std::less<>>;

  explicit ExcelRow(const Columns& columns) : columns_(&columns) {}
  void Add(LPCValue value) { cells_.push_back(std::move(value)); }

  // These functions return the value in a column. If the column doesn't exist or has another type, they return 0 or
  // false. QueryString then returns the name of the column between two number signs, for example "#level#".
  int32_t QueryInt(std::string_view column) const;
  float QueryFloat(std::string_view column) const;
  bool QueryBool(std::string_view column) const;
  std::string QueryString(std::string_view column) const;

  // Returns whether the table has this column.
  bool Contains(std::string_view column) const;

  // Returns the next row with the same key, in the order of the file. Returns null after the last one.
  const ExcelRow* Next() const { return nextWithSameKey_; }

 private:
  friend class ExcelParser;
  template <class T>
  const T* FindCell(std::string_view column) const;

  const Columns* columns_;
  std::vector<LPCValue> cells_;
  ExcelRow* nextWithSameKey_ = nullptr;
};

// A table. It stays in memory until the program ends.
class ExcelParser {
 public:
  // Folder and extension of the files. The file of the table "errorcode" is "data/errorcode.bytes".
  static std::string BIN_EXCEL_FOLDER;
  static const std::string BIN_EXCEL_EXT;

  // Returns the table with this name. The first call for a table reads its file. Returns null if the file is missing or
  // has an unknown format.
  static const ExcelParser* Get(const std::string& name);

  ExcelParser(const ExcelParser&) = delete;
  ExcelParser& operator=(const ExcelParser&) = delete;

  // These functions return the first row with this key, or null. FindByKeyInt only finds keys that are numbers, and
  // FindByKeyStr only finds texts.
  const ExcelRow* FindByKeyInt(int32_t key) const;
  const ExcelRow* FindByKeyStr(std::string_view key) const;
  // Returns the row at this index in the file, or null.
  const ExcelRow* GetRow(int index) const;

 private:
  // First and last row with the same key. ExcelRow::Next leads from one such row to the next.
  struct RowsWithKey {
    ExcelRow* first;
    ExcelRow* last;
  };

  ExcelParser() = default;
  void Read(MemStream& stream);
  std::vector<uint8_t> ReadColumns(MemStream& stream, int count);
  template <class Index, class Key>
  static void AddToIndex(Index& index, const Key& key, ExcelRow& row);

  static std::map<std::string, std::unique_ptr<const ExcelParser>> mExcelParsers;

  ExcelRow::Columns columns_;

  // Rows in the order of the file. This is a deque because it never moves a row in memory: other members and the rows
  // themselves contain pointers to rows.
  std::deque<ExcelRow> rows_;

  // Rows by key. A table uses only one of the maps, because its keys are either numbers or texts.
  std::map<int32_t, RowsWithKey> rowsByNumber_;
  std::map<std::string, RowsWithKey, std::less<>> rowsByText_;
};

}  // namespace VM
