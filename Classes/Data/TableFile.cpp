#include "Classes/Data/TableFile.h"

#include <algorithm>
#include <utility>

#include "Classes/Core/Assert.h"
#include "Classes/Core/CharBuffer.h"
#include "Classes/Core/Format.h"
#include "Classes/Core/Logger.h"
#include "Classes/Data/BinaryCells.h"
#include "Classes/Data/TextTable.h"
#include "engine/Files.h"
#include "engine/InstalledFiles.h"
#include "engine/Utf8.h"

namespace Halvorn {
namespace {

// --- Fields ---

// Sets a field of the type T.
template <class T, class Value>
void store(std::byte* field, Value value) {
  *reinterpret_cast<T*>(field) = static_cast<T>(value);
}

void storeText(std::byte* field, std::string_view text) {
  const char* permanentCopy = g_CharBufer.copyContent(text);  // null if the text is empty
  store<const char*>(field, permanentCopy ? permanentCopy : "");
}

void storeCharArray(std::byte* field, size_t size, std::string_view text) {
  const std::string_view fittingText = engine::utf8::truncated(text, size - 1);
  char* array = reinterpret_cast<char*>(field);
  fittingText.copy(array, fittingText.size());
  array[fittingText.size()] = 0;
}

// Reads the next cells of a file, one for each column, and stores them in a row. `Cells` is TextCells or BinaryCells.
template <class Cells>
void readRow(const std::vector<Column>& columns, Cells& cells, std::byte* row) {
  for (const Column& column : columns) {
    std::byte* field = row + column.offset;
    using Kind = Column::Kind;
    switch (column.kind) {
      case Kind::UnreadNumber:
        cells.readNumber();
        break;
      case Kind::UnreadText:
        cells.readText();
        break;
      case Kind::Int8:
        store<int8_t>(field, cells.readNumber());
        break;
      case Kind::UInt8:
        store<uint8_t>(field, cells.readNumber());
        break;
      case Kind::Int16:
        store<int16_t>(field, cells.readNumber());
        break;
      case Kind::UInt16:
        store<uint16_t>(field, cells.readNumber());
        break;
      case Kind::Int32:
        store<int32_t>(field, cells.readNumber());
        break;
      case Kind::Int32Short:
        store<int32_t>(field, cells.readShortNumber());
        break;
      case Kind::UInt32:
        store<uint32_t>(field, cells.readNumber());
        break;
      case Kind::Int64:
        store<int64_t>(field, cells.readNumber());
        break;
      case Kind::Float:
        store<float>(field, cells.readDecimal());
        break;
      case Kind::Text:
        storeText(field, cells.readText());
        break;
      case Kind::CharArray:
        storeCharArray(field, column.size, cells.readText());
        break;
      case Kind::Parsed:
        column.parse(field, cells.readText());
        break;
    }
  }
}

// Returns the value of a field of the type T.
template <class T>
int32_t load(const std::byte* field) {
  return static_cast<int32_t>(*reinterpret_cast<const T*>(field));
}

// Returns the value of the key column. Keys are integers of at most 32 bits.
int32_t readKey(const Column& key, const std::byte* row) {
  const std::byte* field = row + key.offset;
  using Kind = Column::Kind;
  switch (key.kind) {
    case Kind::Int8:
      return load<int8_t>(field);
    case Kind::UInt8:
      return load<uint8_t>(field);
    case Kind::Int16:
      return load<int16_t>(field);
    case Kind::UInt16:
      return load<uint16_t>(field);
    default:  // kinds with 32 bits
      return load<int32_t>(field);
  }
}

// --- Checks ---

// Returns whether a row has as many cells as its file has columns. TextCells doesn't count an empty last cell, so one
// cell may be missing.
bool hasExpectedCells(int32_t cellsInRow, int32_t columns) {
  return cellsInRow == columns || cellsInRow + 1 == columns;
}

// Returns the number of rows to reserve memory for. A damaged file may claim any number of rows, so the result is
// limited to the number that fits into the rest of the file.
size_t rowsToReserve(int64_t claimedRows, size_t bytesLeft, size_t columnCount) {
  if (claimedRows <= 0) return 0;

  constexpr size_t kBytesOfSmallestCell = 2;
  const size_t possibleRows = bytesLeft / (columnCount * kBytesOfSmallestCell) + 1;
  return std::min(static_cast<size_t>(claimedRows), possibleRows);
}

}  // namespace

// --- Rows ---

TableFile::TableFile(Format format) : format_(std::move(format)), blankRow_(format_.rowSize) {
  format_.log.className = format_.name;

  // All bytes of a blank row are 0, but its texts are empty instead of null.
  for (const Column& column : format_.columns) {
    if (column.kind == Column::Kind::Text) store<const char*>(blankRow_.data() + column.offset, "");
  }

  // A table with `fixedRows` has blank rows even before its file is loaded.
  clearRows();
}

void TableFile::beginRows(size_t expectedRows) {
  replacedRows_ = std::exchange(rows_, {});
  rows_.reserve(std::max(expectedRows, format_.fixedRows) * format_.rowSize);
  rowCount_ = 0;
  index_.clear();
}

// Appends a blank row, and returns it.
std::byte* TableFile::addRow() {
  rows_.insert(rows_.end(), blankRow_.begin(), blankRow_.end());
  rowCount_++;
  return lastRow();
}

// Completes the last row after its cells were read. Removes the row if it doesn't belong in the table.
void TableFile::finishRow() {
  if (format_.completeRow) format_.completeRow(lastRow());
  if (format_.keepsRow && !format_.keepsRow(lastRow())) removeLastRow();
}

void TableFile::endRows(bool isComplete) {
  if (format_.fixedRows > 0) {
    while (rowCount_ < format_.fixedRows) {
      addRow();
    }
    rowCount_ = format_.fixedRows;  // ignores further rows
  }

  if (format_.key) {
    for (size_t i = 0; i < rowCount_; i++) {
      const std::byte* row = &rows_[i * format_.rowSize];
      index_.add(readKey(*format_.key, row), i);
    }
  }
  index_.finish(format_.lastDuplicateWins);

  onLoaded(isComplete);
}

std::byte* TableFile::lastRow() { return &rows_[rows_.size() - format_.rowSize]; }

void TableFile::removeLastRow() {
  rows_.resize(rows_.size() - format_.rowSize);
  rowCount_--;
}

// Removes all rows. A table with `fixedRows` gets blank ones in their place.
void TableFile::clearRows() {
  beginRows(/*expectedRows=*/0);
  endRows(kIncomplete);
}

// --- Text files ---

bool TableFile::LoadFromFile(const std::string& path) {
  if (format_.textLoading == TextLoading::Skipped) return true;
  if (format_.textLoading == TextLoading::Refused) return false;

  TextTable table;
  if (!LoadFromOriFileAndriod(path, table)) {
    clearRows();
    format_.log.logFailure(path);
    return false;
  }

  beginRows(table.rowCount());
  std::vector<size_t> miscountedRows;
  for (size_t i = 0; i < table.rowCount(); i++) {
    TextCells cells(table.row(i));
    const bool isLineEmpty = !cells.hasMore();
    if (isLineEmpty) {
      endRows(kIncomplete);
      format_.log.logRowFailure(path, i);
      return false;
    }

    readRow(format_.columns, cells, addRow());
    finishRow();

    // Skips the cells after the last known column, so that cellsRead() includes them.
    while (cells.hasMore()) {
      cells.readText();
    }

    // The row must have as many cells as the file's own header states. Both numbers must also fit this table.
    if (!hasExpectedCells(cells.cellsRead(), table.columnCount)) miscountedRows.push_back(i);
    checkColumnCounts(table.columnCount, cells.cellsRead());
  }
  endRows(kComplete);

  logColumnMistakes(path, table, miscountedRows);
  format_.log.logSuccess(path);
  return true;
}

// Reports a failed assertion for each number that differs from the expected number of columns. This is called for every
// row, so a wrong header is reported as often as there are rows.
void TableFile::checkColumnCounts(int32_t columnsInHeader, int32_t cellsInRow) const {
  const auto expectedColumns = static_cast<int32_t>(format_.columnCount);
  const auto report = [this] {
    const std::source_location& place = format_.definition;
    reportAssertion(format_.checkText, place.file_name(), place.function_name(), static_cast<int>(place.line()));
  };

  const bool checksHeader = format_.columnCheck != ColumnCheck::None;
  const bool checksRows = format_.columnCheck == ColumnCheck::HeaderAndRows;
  if (checksHeader && columnsInHeader != expectedColumns) report();
  if (checksRows && cellsInRow != expectedColumns) report();
}

// Logs the wrong numbers of columns in a file. In contrast to the failed assertions, these lines contain the path and
// the numbers.
void TableFile::logColumnMistakes(const std::string& path, const TextTable& table,
                                  const std::vector<size_t>& miscountedRows) const {
  const auto expectedColumns = static_cast<int32_t>(format_.columnCount);
  const bool checksHeader = format_.columnCheck != ColumnCheck::None;
  const bool wasHeaderRead = table.rowCount() > 0;  // LoadFromOriFileAndriod ignores the header of an empty table
  const bool isHeaderWrong = checksHeader && wasHeaderRead && table.columnCount != expectedColumns;
  if (isHeaderWrong) {
    Logger::LogError("%s: %s has %d columns in place of %d", format_.name, path.c_str(), table.columnCount,
                     expectedColumns);
  }

  if (miscountedRows.empty()) return;
  const size_t firstRow = miscountedRows.front();
  const auto cellsInFirstRow = std::ranges::count(table.row(firstRow), '^') + 1;
  Logger::LogError("%s: %zu rows of %s have other than %d cells, first Line(%zu) has %td", format_.name,
                   miscountedRows.size(), path.c_str(), table.columnCount, firstRow, cellsInFirstRow);
}

// --- Binary files ---

int TableFile::LoadFromFileBin(const std::string& path) {
  const std::optional<engine::Bytes> bytes = engine::files::read(path);
  if (!bytes || bytes->empty()) {
    clearRows();
    if (format_.isBinaryFileOptional) return 1;
    loadState_ = FileMissing;
    return 0;
  }

  BinaryCells cells(*bytes);
  cells.readNumber();  // version
  const int64_t rowCount = cells.readNumber();
  const int64_t extraValues = cells.readNumber();

  // In a damaged file, `extraValues` can be negative. The product is then huge, so that the file counts as truncated.
  cells.skipBytes(static_cast<size_t>(extraValues) * sizeof(int32_t));
  readBinaryRows(cells, rowCount);

  if (cells.isTruncated()) {
    Logger::LogError("%s::LoadFromFileBin(%s) failed!", format_.name, path.c_str());

    // A damaged download is deleted. Then the path leads to the installed file.
    const bool isReplaced = engine::files::replaceDamagedDownload(path).has_value();
    return isReplaced ? LoadFromFileBin(path) : 0;
  }
  if (rowCount <= 0) return 0;  // a table without rows counts as a failure

  if (cells.bytesLeft() > 0) {
    Logger::LogWarn("%s::LoadFromFileBin(%s): %zu bytes after the last row", format_.name, path.c_str(),
                    cells.bytesLeft());
  }
  loadState_ = Loaded;
  return 1;
}

// Replaces the rows by those of a binary file. If the file is truncated, its complete rows stay in the table.
void TableFile::readBinaryRows(BinaryCells& cells, int64_t rowCount) {
  beginRows(rowsToReserve(rowCount, cells.bytesLeft(), format_.columns.size()));
  for (int64_t i = 0; i < rowCount && !cells.isTruncated(); i++) {
    readRow(format_.columns, cells, addRow());
    if (cells.isTruncated()) {
      removeLastRow();
    } else {
      finishRow();
    }
  }
  const bool isComplete = !cells.isTruncated();
  endRows(isComplete);
}

void TableFile::RefreshFromFile(const std::string& path, bool isTextFile) {
  if (isTextFile) {
    LoadFromFile(path);
  } else {
    LoadFromFileBin(path);
  }
  if (format_.log.refreshedLine) Logger::LogWarn("%s", format_.log.refreshedLine);
}

}  // namespace Halvorn
