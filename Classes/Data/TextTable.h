#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "engine/Files.h"

// The text form of the configuration tables: UTF-8 after a byte-order mark; one header line "version^rows^columns",
// then one line a row, cells separated by "^". The file does not end in a line break.
namespace Halvorn {

// The lines of a text file. They point into its bytes.
struct TextLines {
  engine::Bytes bytes;
  std::vector<std::string_view> lines;
};

struct TextTable {
  int32_t version = 0;
  int32_t columns = 0;
  TextLines file;

  size_t rows() const { return file.lines.size() - 1; }
  std::string_view row(size_t index) const { return file.lines[index + 1]; }
};

// Walks over the cells of a line. What follows the last separator is a cell only if there is something in it.
class TextCells {
 public:
  explicit TextCells(std::string_view line, char separator = '^');

  bool more() const { return next_ < end_; }
  int32_t taken() const { return taken_; }

  std::string_view text();  // the next cell, empty when there is none
  int64_t number();         // the next cell as a whole number, 0 when it does not begin with one
  int64_t shortNumber() { return number(); }
  double decimal();

 private:
  void endCell(const char* at);

  const char* next_;
  const char* end_;
  char separator_;
  int32_t taken_ = 0;
};

// Fills the numbers in order from a list such as "3,1,4"; what the list does not have is 0.
template <class Numbers>
void readNumbers(std::string_view list, char separator, Numbers& numbers) {
  TextCells cells(list, separator);
  for (auto& number : numbers) {
    number = static_cast<std::remove_reference_t<decltype(number)>>(cells.number());
  }
}

// What the loader of a text table writes to the log. The usual lines are "<table>::<loader>(<path>) successful!" and
// its sisters; some tables have words of their own, and "" keeps them silent.
struct LoadLog {
  const char* table = nullptr;
  const char* loader = "LoadFromFile";
  const char* failedLine = nullptr;
  const char* rowFailedLine = nullptr;
  const char* successfulLine = nullptr;
  const char* refreshedLine = nullptr;  // of the tables that load anew for each game server

  void failed(const std::string& path) const;
  void rowFailed(const std::string& path, size_t row) const;
  void successful(const std::string& path) const;
};

// Reads a file, skips its byte-order mark and cuts it into lines. Returns their number, 0 for a missing or empty file.
int LoadFileToLinesAndriod(const std::string& path, TextLines& file);

// Adds the cells of the line to the list and returns the length of the list.
int ParseSToStringsAndriod(std::string_view line, char separator, std::vector<std::string_view>& cells);

// Reads a text table and checks its header. False when it must not be used.
bool LoadFromOriFileAndriod(const std::string& path, TextTable& table);

}  // namespace Halvorn
