#pragma once

#include <filesystem>
#include <map>
#include <string>
#include <vector>

namespace peer {

// One line of a table. Its cells are found by their column, the first of which is 0.
class Row {
 public:
  Row() = default;
  explicit Row(const std::string& line);

  // What the table lacks is 0 or empty.
  int number(size_t column) const { return static_cast<int>(decimal(column)); }
  double decimal(size_t column) const { return column < numbers_.size() ? numbers_[column] : 0; }
  const std::string& text(size_t column) const;
  // Those numbers of `count` columns, every `step`th, that are not 0.
  std::vector<int> numbers(size_t column, size_t count, size_t step = 1) const;

 private:
  std::vector<std::string> cells_;
  std::vector<double> numbers_;  // that the cells hold
};

// The rows in the order of their file.
class Table : public std::vector<Row> {
 public:
  // The first row whose first cell is this number, else an empty one.
  const Row& operator[](int id) const;
  bool has(int id) const { return places_.contains(id); }

 private:
  friend class Tables;
  std::map<int, size_t> places_;
};

// The game's content, by the names of its files: tables["HeroBaseData"][3].number(HeroColumn::Race).
class Tables {
 public:
  explicit Tables(const std::filesystem::path& content) : folder_(content / "data") {}
  const Table& operator[](const std::string& file) const;

 private:
  std::filesystem::path folder_;
  mutable std::map<std::string, Table> read_;
};

}  // namespace peer
