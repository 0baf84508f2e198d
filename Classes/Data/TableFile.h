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

class BinaryCells;
struct TextTable;

// Base class of the template Table. It loads the rows from a file and stores them, but without their type: here, a row
// consists of bytes, and the columns give the offsets of its fields.
class TableFile : public CProperty {
 public:
  // Numbers in a text file that LoadFromFile compares with the expected number of columns. It reports each difference
  // as a failed assertion, but loads the rows nevertheless.
  enum class ColumnCheck {
    Header,         // number of columns in the file's header
    HeaderAndRows,  // number in the header, and cells in each row
    None,
  };

  // What LoadFromFile does with a text file. Some tables are loaded only from binary files.
  enum class TextLoading {
    Normal,   // LoadFromFile loads the file
    Skipped,  // LoadFromFile only returns true
    Refused,  // LoadFromFile only returns false
  };

  // Description of the table. The constructor of Table makes it from a Table::Layout, which explains the members.
  struct Format {
    const char* name;
    uint32_t columnCount;
    std::vector<Column> columns;
    std::optional<Column> key;
    bool lastDuplicateWins;
    size_t fixedRows;
    void (*completeRow)(void* row);
    bool (*keepsRow)(const void* row);
    ColumnCheck columnCheck;
    const char* checkText;
    LoadLog log;
    TextLoading textLoading;
    bool isBinaryFileOptional;
    std::source_location definition;
    size_t rowSize;  // in bytes
  };

  // Each load replaces all rows. The replaced rows stay valid until the next load, because screens may still use them.
  bool LoadFromFile(const std::string& path) override;
  int LoadFromFileBin(const std::string& path) override;

  // Calls LoadFromFile if `isTextFile` is set, else LoadFromFileBin. Then writes LoadLog::refreshedLine to the log.
  void RefreshFromFile(const std::string& path, bool isTextFile);

  const Format& format() const { return format_; }
  int32_t size() const { return static_cast<int32_t>(rowCount_); }  // number of rows

 protected:
  explicit TableFile(Format format);

  // Called after each load, also after a failed one. `isComplete` is set if the whole file was read.
  virtual void onLoaded(bool /*isComplete*/) {}

  int32_t keyCount() const { return static_cast<int32_t>(index_.entries().size()); }  // number of different keys

  const RowIndex& index() const { return index_; }            // empty if the table has no key
  const std::byte* rowBytes() const { return rows_.data(); }  // all rows, without gaps

 private:
  static constexpr bool kComplete = true, kIncomplete = false;  // arguments for endRows()

  // The steps of a load: beginRows(), then addRow() and finishRow() for each row, then endRows().
  void beginRows(size_t expectedRows);
  std::byte* addRow();
  void finishRow();
  void endRows(bool isComplete);

  std::byte* lastRow();
  void removeLastRow();
  void clearRows();

  void readBinaryRows(BinaryCells& cells, int64_t rowCount);
  void checkColumnCounts(int32_t columnsInHeader, int32_t cellsInRow) const;
  void logColumnMistakes(const std::string& path, const TextTable& table,
                         const std::vector<size_t>& miscountedRows) const;

  Format format_;
  std::vector<std::byte> blankRow_;  // initial value of all rows
  std::vector<std::byte> rows_;
  std::vector<std::byte> replacedRows_;
  size_t rowCount_ = 0;
  RowIndex index_;
};

}  // namespace Halvorn
