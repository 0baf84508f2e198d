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

// Reads binary tables. The beginning of such a file lists the columns with their names and types, and says which column
// contains the keys of the rows. Main thread only.
namespace VM {

// The value of a cell.
using LPCValue = std::variant<int32_t, bool, float, std::string>;

// A row of a table.
class ExcelRow {
 public:
  // Index of each column by its name.
  using Columns = std::map<std::string, size_t, std::less<>>;

  explicit ExcelRow(const Columns& columns) : columns_(&columns) {}
  void Add(LPCValue value) { cells_.push_back(std::move(value)); }

  // These functions return the value of a cell. If the column doesn't exist or has another type, QueryString returns
  // "#column#", and the others return 0 or false.
  int32_t QueryInt(std::string_view column) const;
  float QueryFloat(std::string_view column) const;
  bool QueryBool(std::string_view column) const;
  std::string QueryString(std::string_view column) const;

  // Returns whether the table has this column.
  bool Contains(std::string_view column) const;

  // Returns the next row of the table with the same key, or null.
  const ExcelRow* Next() const { return nextWithSameKey_; }

 private:
  friend class ExcelParser;
  template <class T>
  const T* FindCell(std::string_view column) const;

  const Columns* columns_;
  std::vector<LPCValue> cells_;
  ExcelRow* nextWithSameKey_ = nullptr;
};

// A table. All tables stay in memory until the program ends.
class ExcelParser {
 public:
  // Folder and extension of the files.
  static std::string BIN_EXCEL_FOLDER;
  static const std::string BIN_EXCEL_EXT;

  // Returns the table with this name, and reads its file at the first call. Returns null if the file is missing or has
  // an unknown format. The next call then tries to read it again.
  static const ExcelParser* Get(const std::string& name);

  ExcelParser(const ExcelParser&) = delete;
  ExcelParser& operator=(const ExcelParser&) = delete;

  // Returns the first row with this key, or null. The key column of the table decides which function to use.
  const ExcelRow* FindByKeyInt(int32_t key) const;
  const ExcelRow* FindByKeyStr(std::string_view key) const;
  // Returns a row by its index, or null.
  const ExcelRow* GetRow(int index) const;

 private:
  // The rows with the same key, which are linked by ExcelRow::Next.
  struct RowList {
    ExcelRow* first;
    ExcelRow* last;
  };

  ExcelParser() = default;
  void Read(MemStream& stream);
  template <class Index, class Key>
  static void AddToIndex(Index& index, const Key& key, ExcelRow& row);

  static std::map<std::string, std::unique_ptr<const ExcelParser>> mExcelParsers;

  ExcelRow::Columns columns_;
  std::deque<ExcelRow> rows_;  // a deque, because the rows point to each other

  // Rows by key. Only the index for the type of the key column is used.
  std::map<int32_t, RowList> rowsByNumber_;
  std::map<std::string, RowList, std::less<>> rowsByText_;
};

}  // namespace VM
