#include "Classes/Data/TextTable.h"

#include <charconv>
#include <cstring>

#include "Classes/Core/Assert.h"
#include "Classes/Core/Logger.h"
#include "Classes/Core/Strings.h"
#include "engine/InstalledFiles.h"

namespace Halvorn {
namespace {

constexpr size_t byteOrderMark = 3;

bool isBlank(char c) { return c == ' ' || (c >= '\t' && c <= '\r'); }
bool isDigit(char c) { return c >= '0' && c <= '9'; }

}  // namespace

TextCells::TextCells(std::string_view line, char separator) : separator_(separator) {
  const size_t last = line.rfind(separator) + 1;  // 0 without a separator
  if (line.find_first_not_of("\r\n", last) == line.npos) line = line.substr(0, last);
  next_ = line.data();
  end_ = line.data() + line.size();
}

void TextCells::endCell(const char* at) {
  next_ = at < end_ ? at + 1 : end_;
  taken_++;
}

std::string_view TextCells::text() {
  if (!more()) return {};
  const char* start = next_;
  const void* separator = std::memchr(start, separator_, static_cast<size_t>(end_ - start));
  const char* stop = separator ? static_cast<const char*>(separator) : end_;
  endCell(stop);
  return {start, stop};
}

int64_t TextCells::number() {
  if (!more()) return 0;
  const char* at = next_;
  while (at < end_ && isBlank(*at)) {
    at++;
  }
  const bool negative = at < end_ && *at == '-';
  if (at < end_ && (*at == '-' || *at == '+')) at++;
  uint64_t value = 0;  // too many digits wrap around instead of overflowing
  while (at < end_ && isDigit(*at)) {
    value = value * 10 + static_cast<uint64_t>(*at++ - '0');
  }
  while (at < end_ && *at != separator_) {
    at++;
  }
  endCell(at);
  return static_cast<int64_t>(negative ? 0 - value : value);
}

double TextCells::decimal() {
  std::string_view cell = text();
  while (!cell.empty() && (isBlank(cell.front()) || cell.front() == '+')) {
    cell.remove_prefix(1);
  }
  double value = 0;
  std::from_chars(cell.data(), cell.data() + cell.size(), value);
  return value;
}

void LoadLog::failed(const std::string& path) const {
  const std::string line =
      failedLine ? formatText(failedLine, path) : formatText("%s::%s(%s) failed!", table, loader, path);
  Logger::LogFatal("%s", line.c_str());
}

void LoadLog::rowFailed(const std::string& path, size_t row) const {
  const std::string line = rowFailedLine ? formatText(rowFailedLine, path, row)
                                         : formatText("%s::%s(%s)-Line(%d) failed!", table, loader, path, row);
  Logger::LogFatal("%s", line.c_str());
}

void LoadLog::successful(const std::string& path) const {
  const std::string line =
      successfulLine ? formatText(successfulLine, path) : formatText("%s::%s(%s) successful!", table, loader, path);
  if (!line.empty()) Logger::LogInfo("%s", line.c_str());
}

int LoadFileToLinesAndriod(const std::string& path, TextLines& file) {
  file = {};
  std::optional<engine::Bytes> bytes = engine::files::read(path);
  if (!bytes || bytes->size() <= byteOrderMark) return 0;
  file.bytes = std::move(*bytes);

  const char* next = reinterpret_cast<const char*>(file.bytes.data()) + byteOrderMark;
  const char* end = reinterpret_cast<const char*>(file.bytes.data()) + file.bytes.size();
  while (const void* found = std::memchr(next, '\n', static_cast<size_t>(end - next))) {
    const char* lineBreak = static_cast<const char*>(found);
    const bool carriageReturn = lineBreak > next && lineBreak[-1] == '\r';
    file.lines.emplace_back(next, lineBreak - carriageReturn);
    next = lineBreak + 1;
  }
  file.lines.emplace_back(next, end);
  return static_cast<int>(file.lines.size());
}

int ParseSToStringsAndriod(std::string_view line, char separator, std::vector<std::string_view>& cells) {
  TextCells in(line, separator);
  while (in.more()) {
    cells.push_back(in.text());
  }
  return static_cast<int>(cells.size());
}

bool LoadFromOriFileAndriod(const std::string& path, TextTable& table) {
  const auto refuse = [&] {
    Logger::LogError("LoadFromOriFileAndriod [%s] Failed!", path.c_str());
    HALVORN_CHECK(false, path.c_str());
    return engine::files::replaceDamaged(path) && LoadFromOriFileAndriod(path, table);
  };
  if (LoadFileToLinesAndriod(path, table.file) == 0) return refuse();
  if (table.file.bytes.front() == '<') return refuse();  // the page of a hotspot, or of a server's error
  TextCells header(table.file.lines.front());
  if (!header.more()) return false;
  if (table.rows() == 0) return true;

  table.version = static_cast<int32_t>(header.number());
  HALVORN_CHECK(table.version > 0, "LoadFromOriFileAndriod VerNum > 0");
  const int64_t counted = header.number(), rows = static_cast<int64_t>(table.rows());
  if (!HALVORN_CHECK(rows == counted,
                     formatText("%s has %d lines below the first, which counts %d", path, rows, counted).c_str())) {
    return refuse();
  }
  table.columns = static_cast<int32_t>(header.number());
  return true;
}

}  // namespace Halvorn
