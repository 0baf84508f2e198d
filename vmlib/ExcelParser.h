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

// Typed tables: files whose head names every column with its type, and the column that is the key. Main thread.
namespace VM {

// One cell. There is no conversion between the kinds.
using LPCValue = std::variant<int32_t, bool, float, std::string>;

class ExcelRow {
 public:
  using Columns = std::map<std::string, size_t, std::less<>>;

  explicit ExcelRow(const Columns& columns) : columns_(&columns) {}
  void Add(LPCValue value) { cells_.push_back(std::move(value)); }

  // 0 or false when there is no such column or its cells are of another kind; QueryString then gives "#column#".
  int32_t QueryInt(std::string_view column) const;
  float QueryFloat(std::string_view column) const;
  bool QueryBool(std::string_view column) const;
  std::string QueryString(std::string_view column) const;
  bool Contains(std::string_view column) const;

  // The next row with the same key, in the order of the file.
  const ExcelRow* Next() const { return next_; }

 private:
  friend class ExcelParser;
  template <class T>
  const T* Cell(std::string_view column) const;

  const Columns* columns_;
  std::vector<LPCValue> cells_;
  ExcelRow* next_ = nullptr;
};

class ExcelParser {
 public:
  static std::string BIN_EXCEL_FOLDER;
  static const std::string BIN_EXCEL_EXT;

  // The table of that name, read once and kept for the whole run; null (and tried again next time) when it is missing.
  static const ExcelParser* Get(const std::string& name);

  ExcelParser(const ExcelParser&) = delete;
  ExcelParser& operator=(const ExcelParser&) = delete;

  // The first row with that key, or null.
  const ExcelRow* FindByKeyInt(int32_t key) const;
  const ExcelRow* FindByKeyStr(std::string_view key) const;
  const ExcelRow* GetRow(int index) const;

 private:
  // First and last row with the same key.
  struct Chain {
    ExcelRow *first, *last;
  };

  ExcelParser() = default;
  void Read(MemStream& stream);
  template <class Keys, class Key>
  void Enter(Keys& keys, const Key& key, ExcelRow& row);

  static std::map<std::string, std::unique_ptr<const ExcelParser>> mExcelParsers;

  ExcelRow::Columns columns_;
  std::deque<ExcelRow> rows_;
  std::map<int32_t, Chain> intKeys_;
  std::map<std::string, Chain, std::less<>> stringKeys_;
};

}  // namespace VM
