#include "Classes/Data/Table.h"

#include <cstring>
#include <optional>
#include <utility>

#include "Classes/Core/Assert.h"
#include "Classes/Core/Logger.h"
#include "Classes/Core/Strings.h"
#include "Classes/Data/TextTable.h"
#include "engine/Files.h"
#include "engine/InstalledFiles.h"
#include "engine/Utf8.h"

namespace Halvorn {
namespace {

// The binary form: all numbers little-endian and 32 bits wide, a text as its length and its bytes. Version, number of
// rows, number of further header words, those words, then the rows without gaps.
class BinaryCells {
 public:
  explicit BinaryCells(const engine::Bytes& bytes) : bytes_(bytes) {}

  bool whole() const { return whole_; }  // nothing was asked for that the file does not have
  size_t left() const { return bytes_.size() - position_; }

  int64_t number() { return value<int32_t>(); }
  int64_t shortNumber() { return value<int16_t>(); }
  double decimal() { return static_cast<double>(number()); }
  std::string_view text() {
    const int64_t length = number();
    const uint8_t* from = length > 0 ? take(static_cast<size_t>(length)) : nullptr;
    return from ? std::string_view(reinterpret_cast<const char*>(from), static_cast<size_t>(length)) : "";
  }
  void skip(size_t size) { take(size); }

 private:
  template <class T>
  T value() {
    T value{};
    if (const uint8_t* from = take(sizeof value)) std::memcpy(&value, from, sizeof value);
    return value;
  }
  const uint8_t* take(size_t size) {
    whole_ = whole_ && size <= left();
    if (!whole_) return nullptr;
    const uint8_t* from = bytes_.data() + position_;
    position_ += size;
    return from;
  }

  const engine::Bytes& bytes_;
  size_t position_ = 0;
  bool whole_ = true;
};

void copyWholeCharacters(std::string_view text, char* field, size_t size) {
  text = engine::utf8::cut(text, size - 1);
  text.copy(field, text.size());
  field[text.size()] = 0;
}

template <class T, class Value>
void store(std::byte* field, Value value) {
  *reinterpret_cast<T*>(field) = static_cast<T>(value);
}

template <class Cells>
void readRow(const std::vector<Column>& columns, Cells& in, std::byte* row) {
  for (const Column& column : columns) {
    std::byte* field = row + column.offset;
    using Kind = Column::Kind;
    switch (column.kind) {
      case Kind::UnreadNumber:
        in.number();
        break;
      case Kind::UnreadText:
        in.text();
        break;
      case Kind::Int8:
        store<int8_t>(field, in.number());
        break;
      case Kind::UInt8:
        store<uint8_t>(field, in.number());
        break;
      case Kind::Int16:
        store<int16_t>(field, in.number());
        break;
      case Kind::UInt16:
        store<uint16_t>(field, in.number());
        break;
      case Kind::Int32:
        store<int32_t>(field, in.number());
        break;
      case Kind::Int32Short:
        store<int32_t>(field, in.shortNumber());
        break;
      case Kind::UInt32:
        store<uint32_t>(field, in.number());
        break;
      case Kind::Int64:
        store<int64_t>(field, in.number());
        break;
      case Kind::Float:
        store<float>(field, in.decimal());
        break;
      case Kind::Text: {
        const char* kept = g_CharBufer.copyContent(in.text());
        store<const char*>(field, kept ? kept : "");
        break;
      }
      case Kind::Name:
        copyWholeCharacters(in.text(), reinterpret_cast<char*>(field), column.size);
        break;
      case Kind::Parsed:
        column.parse(field, in.text());
        break;
    }
  }
}

template <class T>
int32_t load(const std::byte* field) {
  return static_cast<int32_t>(*reinterpret_cast<const T*>(field));
}

int32_t readKey(const Column& column, const std::byte* row) {
  const std::byte* field = row + column.offset;
  using Kind = Column::Kind;
  switch (column.kind) {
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

void report(const char* text, const std::source_location& where) {
  reportAssertion(text, where.file_name(), where.function_name(), static_cast<int>(where.line()));
}

}  // namespace

void reportMiss(const Miss& miss, int64_t key) {
  if (miss.log) Logger::LogError("%s", formatText(miss.log, key).c_str());
  if (miss.assertion) report(miss.assertion, miss.where);
}

TableFile::TableFile(Format format) : format_(std::move(format)), blankRow_(format_.rowSize) {
  format_.log.table = format_.name;
  for (const Column& column : format_.columns) {
    if (column.kind == Column::Kind::Text) store<const char*>(blankRow_.data() + column.offset, "");
  }
  beginRows(0);
  endRows(false);
}

void TableFile::beginRows(size_t expected) {
  replacedRows_ = std::exchange(rows_, {});
  rows_.reserve(std::max(expected, format_.fixedRows) * format_.rowSize);
  rowCount_ = 0;
  index_.clear();
}

std::byte* TableFile::addRow() {
  rows_.insert(rows_.end(), blankRow_.begin(), blankRow_.end());
  rowCount_++;
  return &rows_[rows_.size() - format_.rowSize];
}

void TableFile::finishRow(bool whole) {
  std::byte* row = &rows_[rows_.size() - format_.rowSize];
  if (format_.prepare) format_.prepare(row);
  if (whole && (!format_.keep || format_.keep(row))) return;
  rows_.resize(rows_.size() - format_.rowSize);
  rowCount_--;
}

void TableFile::endRows(bool whole) {
  if (format_.fixedRows > 0) {
    while (rowCount_ < format_.fixedRows) {
      addRow();
    }
    rowCount_ = format_.fixedRows;
  }
  for (const Column& key : format_.key) {
    for (size_t i = 0; i < rowCount_; i++) {
      index_.add(readKey(key, &rows_[i * format_.rowSize]), i);
    }
  }
  index_.sort(format_.lastWins);
  loaded(whole);
}

bool TableFile::LoadFromFile(const std::string& path) {
  if (format_.textForm != TextForm::Read) return format_.textForm == TextForm::Skipped;
  TextTable table;
  if (!LoadFromOriFileAndriod(path, table)) {
    beginRows(0);
    endRows(false);
    format_.log.failed(path);
    return false;
  }

  beginRows(table.rows());
  const auto width = static_cast<int32_t>(format_.width);
  size_t oddRows = 0;
  std::string firstOddRow;
  for (size_t i = 0; i < table.rows(); i++) {
    TextCells cells(table.row(i));
    if (!cells.more()) {
      endRows(false);
      format_.log.rowFailed(path, i);
      return false;
    }
    readRow(format_.columns, cells, addRow());
    while (cells.more()) {
      cells.text();
    }
    finishRow(true);
    // An empty cell at the end counts for none.
    const bool isOdd = cells.taken() + 1 < table.columns || cells.taken() > table.columns;
    if (isOdd && oddRows++ == 0) {
      firstOddRow = formatText("Line(%d) has %d", i, std::ranges::count(table.row(i), '^') + 1);
    }

    if (format_.check != Check::None && table.columns != width) report(format_.checkText, format_.where);
    if (format_.check == Check::HeaderAndRows && cells.taken() != width) report(format_.checkText, format_.where);
  }
  endRows(true);
  if (format_.check != Check::None && table.rows() > 0 && table.columns != width) {
    Logger::LogError("%s: %s has %d columns in place of %d", format_.name, path.c_str(), table.columns, width);
  }
  if (oddRows > 0) {
    Logger::LogError("%s: %zu rows of %s have other than %d cells, first %s", format_.name, oddRows, path.c_str(),
                     table.columns, firstOddRow.c_str());
  }
  format_.log.successful(path);
  return true;
}

int TableFile::LoadFromFileBin(const std::string& path) {
  const std::optional<engine::Bytes> bytes = engine::files::read(path);
  if (!bytes || bytes->empty()) {
    beginRows(0);
    endRows(false);
    if (format_.binaryMayLack) return 1;
    loadState_ = 2;
    return 0;
  }

  BinaryCells in(*bytes);
  in.number();  // the version
  const int64_t rows = in.number();
  const int64_t furtherWords = in.number();
  in.skip(static_cast<size_t>(furtherWords) * 4);

  // A damaged file may claim any number of rows; its bytes bound what is set aside for them.
  const size_t possibleRows = in.left() / (format_.columns.size() * 2) + 1;
  beginRows(std::min(static_cast<size_t>(std::max<int64_t>(rows, 0)), possibleRows));
  for (int64_t i = 0; i < rows && in.whole(); i++) {
    readRow(format_.columns, in, addRow());
    finishRow(in.whole());
  }
  endRows(in.whole());

  if (!in.whole()) {
    Logger::LogError("%s::LoadFromFileBin(%s) failed!", format_.name, path.c_str());
    return engine::files::replaceDamaged(path) ? LoadFromFileBin(path) : 0;
  }
  if (rows <= 0) return 0;
  if (in.left() > 0) {
    Logger::LogWarn("%s::LoadFromFileBin(%s): %zu bytes after the last row", format_.name, path.c_str(), in.left());
  }
  loadState_ = 1;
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

void RowIndex::sort(bool lastWins) {
  const auto byKey = [](const Entry& a, const Entry& b) { return a.key < b.key; };
  if (!std::ranges::is_sorted(entries_, byKey)) std::ranges::stable_sort(entries_, byKey);
  const auto sameKey = [](const Entry& a, const Entry& b) { return a.key == b.key; };
  if (lastWins) {
    const auto kept = std::unique(entries_.rbegin(), entries_.rend(), sameKey);
    entries_.erase(entries_.begin(), kept.base());
  } else {
    entries_.erase(std::unique(entries_.begin(), entries_.end(), sameKey), entries_.end());
  }
}

}  // namespace Halvorn
