#pragma once

#include <filesystem>
#include <map>
#include <string>
#include <vector>

namespace peer {

// One row of a table of the game's content. Columns are numbered from 0. peer/Columns.h has names for them.
class Row {
 public:
  // An empty row, which has the values of a missing cell in all columns.
  Row() = default;
  // Parses a line of a table file.
  explicit Row(const std::string& line);

  // These functions return the value of a cell. It is 0 or empty if the cell is missing.
  int number(size_t column) const { return static_cast<int>(decimal(column)); }
  double decimal(size_t column) const { return column < numbers_.size() ? numbers_[column] : 0; }
  const std::string& text(size_t column) const;

  // Returns the numbers of `count` cells, without those that are 0. The first cell is in column `first`, and each
  // further one is `step` columns behind the one before.
  std::vector<int> numbers(size_t first, size_t count, size_t step = 1) const;

 private:
  std::vector<std::string> cells_;
  std::vector<double> numbers_;  // of the cells, by column; 0 for texts
};

// The rows of a table, in the order of its file.
class Table : public std::vector<Row> {
 public:
  // Returns the first row with this id, which is the number in column 0. Returns an empty row if there is none.
  const Row& operator[](int id) const;
  bool has(int id) const { return positions_.contains(id); }

 private:
  friend class Tables;

  std::map<int, size_t> positions_;  // of the rows, by id
};

// All tables of the game's content. A table is loaded when it is first used, and found by the name of its file:
// `tables["HeroBaseData"][heroId].number(HeroColumn::Quality)`.
class Tables {
 public:
  explicit Tables(const std::filesystem::path& content) : folder_(content / "data") {}

  // Returns an empty table if the file is missing.
  const Table& operator[](const std::string& name) const;

 private:
  std::filesystem::path folder_;
  mutable std::map<std::string, Table> loaded_;  // by name
};

}  // namespace peer
