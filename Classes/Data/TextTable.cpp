#include "Classes/Data/TextTable.h"

#include <charconv>
#include <cstring>
#include <optional>
#include <utility>

#include "Classes/Core/Assert.h"
#include "Classes/Core/Format.h"
#include "Classes/Core/Logger.h"
#include "engine/InstalledFiles.h"

namespace Halvorn {
namespace {

constexpr size_t kByteOrderMarkSize = 3;

bool isBlank(char c) { return c == ' ' || (c >= '\t' && c <= '\r'); }
bool isDigit(char c) { return c >= '0' && c <= '9'; }

}  // namespace

// --- Cells ---

TextCells::TextCells(std::string_view line, char separator) : separator_(separator) {
  const size_t lastSeparator = line.rfind(separator);
  const size_t lastCellStart = lastSeparator == line.npos ? 0 : lastSeparator + 1;

  // An empty last cell doesn't count. It can still contain a carriage return if the line is the last one of a file.
  const bool isLastCellEmpty = line.find_first_not_of("\r\n", lastCellStart) == line.npos;
  if (isLastCellEmpty) line = line.substr(0, lastCellStart);

  next_ = line.data();
  end_ = line.data() + line.size();
}

// Moves to the next cell. `cellEnd` is the separator after the current cell, or the end of the line.
void TextCells::finishCell(const char* cellEnd) {
  next_ = cellEnd < end_ ? cellEnd + 1 : end_;
  cellsRead_++;
}

std::string_view TextCells::readText() {
  if (!hasMore()) return {};

  const char* cell = next_;
  const void* separator = std::memchr(cell, separator_, static_cast<size_t>(end_ - cell));
  const char* cellEnd = separator ? static_cast<const char*>(separator) : end_;
  finishCell(cellEnd);
  return {cell, cellEnd};
}

int64_t TextCells::readNumber() {
  if (!hasMore()) return 0;

  const char* at = next_;
  const auto skipWhile = [&](auto isSkipped) {
    while (at < end_ && isSkipped(*at)) {
      at++;
    }
  };

  skipWhile(isBlank);
  const bool hasMinus = at < end_ && *at == '-';
  const bool hasPlus = at < end_ && *at == '+';
  if (hasMinus || hasPlus) at++;

  // Unsigned, so that a number with too many digits wraps around instead of overflowing.
  uint64_t value = 0;
  while (at < end_ && isDigit(*at)) {
    value = value * 10 + static_cast<uint64_t>(*at - '0');
    at++;
  }

  skipWhile([this](char c) { return c != separator_; });
  finishCell(at);
  return static_cast<int64_t>(hasMinus ? 0 - value : value);
}

double TextCells::readDecimal() {
  std::string_view cell = readText();

  // std::from_chars accepts neither blanks nor a plus sign at the beginning.
  while (!cell.empty() && (isBlank(cell.front()) || cell.front() == '+')) {
    cell.remove_prefix(1);
  }

  double value = 0;
  std::from_chars(cell.data(), cell.data() + cell.size(), value);
  return value;
}

int ParseSToStringsAndriod(std::string_view line, char separator, std::vector<std::string_view>& cells) {
  TextCells reader(line, separator);
  while (reader.hasMore()) {
    cells.push_back(reader.readText());
  }
  return static_cast<int>(cells.size());
}

// --- Files ---

int LoadFileToLinesAndriod(const std::string& path, TextLines& file) {
  file = {};
  std::optional<engine::Bytes> bytes = engine::files::read(path);
  if (!bytes || bytes->size() <= kByteOrderMarkSize) return 0;
  file.bytes = std::move(*bytes);

  const char* fileBegin = reinterpret_cast<const char*>(file.bytes.data());
  const char* fileEnd = fileBegin + file.bytes.size();
  const char* line = fileBegin + kByteOrderMarkSize;
  while (const void* found = std::memchr(line, '\n', static_cast<size_t>(fileEnd - line))) {
    const char* lineBreak = static_cast<const char*>(found);
    const bool hasCarriageReturn = lineBreak > line && lineBreak[-1] == '\r';
    file.lines.emplace_back(line, hasCarriageReturn ? lineBreak - 1 : lineBreak);
    line = lineBreak + 1;
  }
  file.lines.emplace_back(line, fileEnd);  // the last line has no line break
  return static_cast<int>(file.lines.size());
}

namespace {

// Reports that a file is missing or damaged. If it is a download, deletes it and loads the installed file in its place.
// Returns whether `table` has been loaded.
bool replaceUnusableFile(const std::string& path, TextTable& table) {
  Logger::LogError("LoadFromOriFileAndriod [%s] Failed!", path.c_str());
  HALVORN_CHECK(false, path.c_str());

  const bool isReplaced = engine::files::replaceDamagedDownload(path).has_value();
  return isReplaced && LoadFromOriFileAndriod(path, table);
}

}  // namespace

bool LoadFromOriFileAndriod(const std::string& path, TextTable& table) {
  const bool isEmpty = LoadFileToLinesAndriod(path, table.file) == 0;
  if (isEmpty) return replaceUnusableFile(path, table);

  // A download can be a web page instead: the login page of a public network, or an error message of the server.
  const bool isWebPage = table.file.bytes.front() == '<';
  if (isWebPage) return replaceUnusableFile(path, table);

  TextCells header(table.file.lines.front());
  const bool isHeaderEmpty = !header.hasMore();
  if (isHeaderEmpty) return false;

  const auto rows = static_cast<int64_t>(table.rowCount());
  if (rows == 0) return true;  // the numbers in the header don't matter

  table.version = static_cast<int32_t>(header.readNumber());
  HALVORN_CHECK(table.version > 0, "LoadFromOriFileAndriod VerNum > 0");

  const int64_t expectedRows = header.readNumber();
  if (rows != expectedRows) {
    const std::string text = formatText("%s has %d lines below the first, which counts %d", path, rows, expectedRows);
    HALVORN_CHECK(false, text.c_str());
    return replaceUnusableFile(path, table);
  }

  table.columnCount = static_cast<int32_t>(header.readNumber());
  return true;
}

}  // namespace Halvorn
