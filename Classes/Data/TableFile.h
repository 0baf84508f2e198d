#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <source_location>
#include <string>
#include <vector>

#include "Classes/Data/Columns.h"
#include "Classes/Data/LoadLog.h"
#include "Classes/Data/Property.h"
#include "Classes/Data/RowIndex.h"

namespace Halvorn {

// Base class of all tables with columns. It loads the rows from a file and keeps them, but doesn't know their type: a
// row is a number of bytes, with fields at the offsets that the columns name. The class template Table adds the type.
class TableFile : public CProperty {
 public:
  // What LoadFromFile compares with Format::width, the table's number of columns. A difference is reported for each
  // row, and the rows stay in the table.
  enum class Check {
    Header,         // the number in the file's header
    HeaderAndRows,  // the same, and the number of cells in the row
    None,
  };

  // What LoadFromFile does with the text form of the table.
  enum class TextForm {
    Read,     // loads the file
    Skipped,  // returns true and loads nothing
    Refused,  // returns false and loads nothing
  };

  // Description of a table. Table::Layout, from which it is made, explains the members.
  struct Format {
    const char* name;
    uint32_t width;
    std::vector<Column> columns;
    std::optional<Column> key;
    bool lastWins;
    size_t fixedRows;
    void (*completeRow)(void* row);
    bool (*keepsRow)(const void* row);
    Check check;
    const char* checkText;
    LoadLog log;
    TextForm textForm;
    bool isBinaryFileOptional;
    std::source_location definition;
    size_t rowSize;  // in bytes
  };

  // Each load replaces all rows. The replaced rows stay valid until the next load, because screens may still use them.
  bool LoadFromFile(const std::string& path) override;
  int LoadFromFileBin(const std::string& path) override;

  // Calls LoadFromFile if `text` is set, else LoadFromFileBin. Writes a line to the log if the table has one for this.
  void RefreshFromFile(const std::string& path, bool text);

  const Format& format() const { return format_; }
  int32_t size() const { return static_cast<int32_t>(rowCount_); }

 protected:
  explicit TableFile(Format format);

  // Called after each load, also after a failed one. `whole` tells whether the whole file was read.
  virtual void loaded(bool /*whole*/) {}

  const RowIndex& index() const { return index_; }         // empty if the table has no key
  const std::byte* bytes() const { return rows_.data(); }  // all rows, without gaps

 private:
  void beginRows(size_t expectedRows);
  std::byte* addRow();
  void finishRow();
  void removeLastRow();
  void endRows(bool whole);
  void clearRows();
  void checkColumnCounts(int32_t columnsInHeader, int32_t cellsInRow) const;

  Format format_;
  std::vector<std::byte> blankRow_;  // initial value of all rows
  std::vector<std::byte> rows_;
  std::vector<std::byte> replacedRows_;
  size_t rowCount_ = 0;
  RowIndex index_;
};

}  // namespace Halvorn
