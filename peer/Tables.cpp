/*
 * Loads tables from text files on first use and keeps them, so that later lookups read no file.
 * Tables::operator[] turns the non-blank lines after the first into rows, which split themselves
 * at '^', and notes the position of each id. Missing cells, rows and tables yield 0 or something
 * empty instead of an error, so lookups can be chained without checks.
 */
#include "peer/Tables.h"

#include <cstdlib>
#include <fstream>
#include <iostream>
#include <sstream>

namespace peer {

Row::Row(const std::string& line) {
  constexpr char kSeparator = '^';
  std::istringstream cells(line);
  for (std::string cell; std::getline(cells, cell, kSeparator);) {
    cells_.push_back(cell);
  }

  // If the file has Windows line ends, the line still has its carriage return.
  if (!cells_.empty() && cells_.back().ends_with('\r')) cells_.back().pop_back();

  for (const std::string& cell : cells_) {
    numbers_.push_back(std::strtod(cell.c_str(), nullptr));
  }
}

const std::string& Row::text(size_t column) const {
  static const std::string kNoText;
  return column < cells_.size() ? cells_[column] : kNoText;
}

std::vector<int> Row::nonZeroNumbers(size_t first, size_t count, size_t step) const {
  std::vector<int> result;
  for (size_t i = 0; i < count; ++i) {
    const int value = number(first + i * step);
    if (value != 0) result.push_back(value);
  }
  return result;
}

const Row& Table::operator[](int id) const {
  static const Row kNoRow;
  const auto position = positions_.find(id);
  return position == positions_.end() ? kNoRow : at(position->second);
}

const Table& Tables::operator[](const std::string& name) const {
  const auto [entry, isNew] = loaded_.try_emplace(name);
  Table& table = entry->second;
  // A missing file leaves its empty table here too, so the message below is printed only once per
  // name.
  if (!isNew) return table;

  std::ifstream file(folder_ / (name + ".txt"));
  if (!file) std::cerr << "there is no table " << name << " in " << folder_.string() << std::endl;

  // The first line isn't a row. It contains the table's version and size.
  std::string line;
  std::getline(file, line);

  constexpr size_t kIdColumn = 0;
  while (std::getline(file, line)) {
    const bool isBlank = line.find_first_not_of("\r ") == line.npos;
    if (isBlank) continue;
    table.emplace_back(line);
    // If an id occurs twice, try_emplace keeps the first row. Positions stay valid while the
    // vector grows, which pointers to rows would not.
    table.positions_.try_emplace(table.back().number(kIdColumn), table.size() - 1);
  }
  return table;
}

}  // namespace peer
