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

template <class T, class Value>
void store(std::byte* field, Value value) {
  *reinterpret_cast<T*>(field) = static_cast<T>(value);
}

void storeText(std::byte* field, std::string_view text) {
  const char* permanentCopy = g_CharBufer.copyContent(text);  // null if the text is empty
  store<const char*>(field, permanentCopy ? permanentCopy : "");
}

void storeCharArray(std::byte* field, size_t size, std::string_view text) {
  const std::string_view fittingText = engine::utf8::cut(text, size - 1);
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
        cells.number();
        break;
      case Kind::UnreadText:
        cells.text();
        break;
      case Kind::Int8:
        store<int8_t>(field, cells.number());
        break;
      case Kind::UInt8:
        store<uint8_t>(field, cells.number());
        break;
      case Kind::Int16:
        store<int16_t>(field, cells.number());
        break;
      case Kind::UInt16:
        store<uint16_t>(field, cells.number());
        break;
      case Kind::Int32:
        store<int32_t>(field, cells.number());
        break;
      case Kind::Int32Short:
        store<int32_t>(field, cells.readShortNumber());
        break;
      case Kind::UInt32:
        store<uint32_t>(field, cells.number());
        break;
      case Kind::Int64:
        store<int64_t>(field, cells.number());
        break;
      case Kind::Float:
        store<float>(field, cells.readDecimal());
        break;
      case Kind::Text:
        storeText(field, cells.text());
        break;
      case Kind::CharArray:
        storeCharArray(field, column.size, cells.text());
        break;
      case Kind::Parsed:
        column.parse(field, cells.text());
        break;
    }
  }
}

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
    default:
      return load<int32_t>(field);
  }
}

// --- Checks ---

// Rows of a text file that have more or fewer cells than the file's header says.
struct MiscountedRows {
  size_t count = 0;
  std::string firstRow;  // its description for the log

  void addIfMiscounted(const TextTable& table, size_t row, int32_t cellCount) {
    // One cell may be missing, because TextCells doesn't count an empty last cell.
    const bool isMiscounted = cellCount + 1 < table.columns || cellCount > table.columns;
    if (!isMiscounted) return;

    if (count == 0) {
      const auto separators = std::ranges::count(table.row(row), '^');
      firstRow = formatText("Line(%d) has %d", row, separators + 1);
    }
    count++;
  }
};

// Returns the number of rows to reserve memory for. A damaged file may claim any number, so the size of the file limits
// it: each cell has at least two bytes.
size_t rowsToReserve(int64_t claimedRows, size_t bytesLeft, size_t columnCount) {
  if (claimedRows <= 0) return 0;

  constexpr size_t kMinCellSize = 2;
  const size_t possibleRows = bytesLeft / (columnCount * kMinCellSize) + 1;
  return std::min(static_cast<size_t>(claimedRows), possibleRows);
}

}  // namespace

// --- Rows ---

TableFile::TableFile(Format format) : format_(std::move(format)), blankRow_(format_.rowSize) {
  format_.log.table = format_.name;

  // All bytes of a blank row are 0, but its texts are empty instead of null.
  for (const Column& column : format_.columns) {
    if (column.kind == Column::Kind::Text) store<const char*>(blankRow_.data() + column.offset, "");
  }

  clearRows();
}

// Every load calls beginRows(), then addRow() and finishRow() for each row, then endRows().
void TableFile::beginRows(size_t expectedRows) {
  replacedRows_ = std::exchange(rows_, {});
  rows_.reserve(std::max(expectedRows, format_.fixedRows) * format_.rowSize);
  rowCount_ = 0;
  index_.clear();
}

std::byte* TableFile::addRow() {
  rows_.insert(rows_.end(), blankRow_.begin(), blankRow_.end());
  rowCount_++;
  return &rows_[rows_.size() - format_.rowSize];
}

void TableFile::finishRow() {
  std::byte* row = &rows_[rows_.size() - format_.rowSize];
  if (format_.completeRow) format_.completeRow(row);
  if (format_.keepsRow && !format_.keepsRow(row)) removeLastRow();
}

void TableFile::removeLastRow() {
  rows_.resize(rows_.size() - format_.rowSize);
  rowCount_--;
}

void TableFile::endRows(bool whole) {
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
  index_.finish(format_.lastWins);

  loaded(whole);
}

void TableFile::clearRows() {
  beginRows(0);
  endRows(false);
}

// --- Text files ---

bool TableFile::LoadFromFile(const std::string& path) {
  if (format_.textForm == TextForm::Skipped) return true;
  if (format_.textForm == TextForm::Refused) return false;

  TextTable table;
  if (!LoadFromOriFileAndriod(path, table)) {
    clearRows();
    format_.log.failed(path);
    return false;
  }

  beginRows(table.rows());
  MiscountedRows miscountedRows;
  for (size_t i = 0; i < table.rows(); i++) {
    TextCells cells(table.row(i));
    if (!cells.more()) {
      endRows(false);
      format_.log.rowFailed(path, i);
      return false;
    }

    readRow(format_.columns, cells, addRow());
    while (cells.more()) {
      cells.text();  // cells behind the last column, which are only counted
    }
    finishRow();

    miscountedRows.addIfMiscounted(table, i, cells.cellsRead());
    checkColumnCounts(table.columns, cells.cellsRead());
  }
  endRows(true);

  const auto width = static_cast<int32_t>(format_.width);
  if (format_.check != Check::None && table.rows() > 0 && table.columns != width) {
    Logger::LogError("%s: %s has %d columns in place of %d", format_.name, path.c_str(), table.columns, width);
  }
  if (miscountedRows.count > 0) {
    Logger::LogError("%s: %zu rows of %s have other than %d cells, first %s", format_.name, miscountedRows.count,
                     path.c_str(), table.columns, miscountedRows.firstRow.c_str());
  }
  format_.log.successful(path);
  return true;
}

// Reports a failed assertion for each wrong number of columns. A wrong header is reported again for every row.
void TableFile::checkColumnCounts(int32_t columnsInHeader, int32_t cellsInRow) const {
  const auto width = static_cast<int32_t>(format_.width);
  const auto report = [this] {
    const std::source_location& place = format_.definition;
    reportAssertion(format_.checkText, place.file_name(), place.function_name(), static_cast<int>(place.line()));
  };

  const bool checksHeader = format_.check != Check::None;
  const bool checksRows = format_.check == Check::HeaderAndRows;
  if (checksHeader && columnsInHeader != width) report();
  if (checksRows && cellsInRow != width) report();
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
  cells.number();  // version
  const int64_t claimedRows = cells.number();
  const int64_t furtherHeaderValues = cells.number();
  cells.skipBytes(static_cast<size_t>(furtherHeaderValues) * sizeof(int32_t));

  beginRows(rowsToReserve(claimedRows, cells.bytesLeft(), format_.columns.size()));
  for (int64_t i = 0; i < claimedRows && cells.isComplete(); i++) {
    readRow(format_.columns, cells, addRow());
    if (cells.isComplete()) {
      finishRow();
    } else {
      removeLastRow();
    }
  }
  endRows(cells.isComplete());

  if (!cells.isComplete()) {
    Logger::LogError("%s::LoadFromFileBin(%s) failed!", format_.name, path.c_str());

    // A damaged download is deleted. Then the path leads to the installed file.
    const bool isReplaced = engine::files::replaceDamaged(path).has_value();
    return isReplaced ? LoadFromFileBin(path) : 0;
  }
  if (claimedRows <= 0) return 0;

  if (cells.bytesLeft() > 0) {
    Logger::LogWarn("%s::LoadFromFileBin(%s): %zu bytes after the last row", format_.name, path.c_str(),
                    cells.bytesLeft());
  }
  loadState_ = Loaded;
  return 1;
}

void TableFile::RefreshFromFile(const std::string& path, bool text) {
  if (text) {
    LoadFromFile(path);
  } else {
    LoadFromFileBin(path);
  }
  if (format_.log.refreshedLine) Logger::LogWarn("%s", format_.log.refreshedLine);
}

}  // namespace Halvorn
