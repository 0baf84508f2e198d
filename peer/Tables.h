#pragma once

#include <filesystem>
#include <map>
#include <string>
#include <vector>

namespace peer {

// One row of a table. The columns are numbered from 0, and peer/Columns.h has names for these numbers.
class Row {
 public:
  // Makes a row without cells.
  Row() = default;
  // Parses a line of a table file.
  explicit Row(const std::string& line);

  // Returns the value of a cell. If the row has no such cell, returns 0 or an empty text.
  int number(size_t column) const { return static_cast<int>(decimal(column)); }
  double decimal(size_t column) const { return column < numbers_.size() ? numbers_[column] : 0; }
  const std::string& text(size_t column) const;

  // Returns the numbers of `count` cells, but leaves out those that are 0. The first cell is in column `first`, and the
  // others follow at distances of `step` columns.
  std::vector<int> nonZeroNumbers(size_t first, size_t count, size_t step = 1) const;

 private:
  std::vector<std::string> cells_;
  std::vector<double> numbers_;  // values of the cells, 0 for texts
};

// The rows of a table, in the order of its file. In contrast to other vectors, `table[3]` isn't the row at position 3,
// but the one with the id 3. The id of a row is the number in its first column.
class Table : public std::vector<Row> {
 public:
  // Returns the first row with this id, or an empty row if there is none.
  const Row& operator[](int id) const;
  bool has(int id) const { return positions_.contains(id); }

 private:
  friend class Tables;

  std::map<int, size_t> positions_;  // positions of the rows, by id
};

// All tables of the game's content. Each one has the name of its file, and is loaded when it is first used:
// `tables["HeroBaseData"][heroId].number(HeroColumn::Quality)`.
class Tables {
 public:
  explicit Tables(const std::filesystem::path& content) : folder_(content / "data") {}

  // Returns an empty table if the file is missing.
  const Table& operator[](const std::string& name) const;

 private:
  std::filesystem::path folder_;
  mutable std::map<std::string, Table> loaded_;  // keys are table names
};

}  // namespace peer
