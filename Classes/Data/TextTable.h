#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "engine/Files.h"

// The text form of the configuration tables. The files are UTF-8 and begin with a byte-order mark:
//
//   1^2^3            header: version, number of rows, number of columns
//   7^sword^10       one line for each row, with the cells separated by "^"
//   8^long bow^20    no line break at the end of the file
//
// The names that end in "Andriod" apply to all platforms.
namespace Halvorn {

// The lines of a text file, without line breaks.
struct TextLines {
  engine::Bytes bytes;                  // the whole file
  std::vector<std::string_view> lines;  // parts of `bytes`
};

// A text table whose rows are lines, not split into cells yet. LoadFromOriFileAndriod fills it.
struct TextTable {
  int32_t version = 0;
  int32_t columnCount = 0;  // according to the header
  TextLines file;

  size_t rowCount() const { return file.lines.size() - 1; }
  std::string_view row(size_t index) const { return file.lines[index + 1]; }
};

// Reads the cells of a line one after the other. If nothing follows the last separator, it ends the last cell instead
// of beginning an empty one: "a^b^" has two cells.
class TextCells {
 public:
  explicit TextCells(std::string_view line, char separator = '^');

  bool hasMore() const { return next_ < end_; }
  int32_t cellsRead() const { return cellsRead_; }

  // These functions read the next cell. After the last cell, they return an empty text or 0. A cell that doesn't begin
  // with a number is 0, too.
  std::string_view readText();
  int64_t readNumber();                               // a whole number
  int64_t readShortNumber() { return readNumber(); }  // differs only in BinaryCells
  double readDecimal();

 private:
  void finishCell(const char* cellEnd);

  const char* next_;  // beginning of the next cell
  const char* end_;   // end of the line
  char separator_;
  int32_t cellsRead_ = 0;
};

// Fills an array with the numbers of a list such as "3,1,4". If the list is too short, the other elements become 0.
template <class Numbers>
void readNumbers(std::string_view list, char separator, Numbers& numbers) {
  TextCells cells(list, separator);
  for (auto& number : numbers) {
    using Number = std::remove_reference_t<decltype(number)>;
    number = static_cast<Number>(cells.readNumber());
  }
}

// Reads a text file, skips its byte-order mark and splits it into lines. Returns the number of lines, or 0 if the file
// is missing or empty.
int LoadFileToLinesAndriod(const std::string& path, TextLines& file);

// Appends the cells of a line to `cells`, and returns the new size of `cells`.
int ParseSToStringsAndriod(std::string_view line, char separator, std::vector<std::string_view>& cells);

// Reads a text table and checks its header. If the file is a damaged download, deletes it and reads the installed file
// in its place. Returns false if there is no usable file.
bool LoadFromOriFileAndriod(const std::string& path, TextTable& table);

}  // namespace Halvorn
