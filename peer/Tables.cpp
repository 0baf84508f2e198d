#include "peer/Tables.h"

#include <cstdlib>
#include <fstream>
#include <iostream>
#include <sstream>

namespace peer {

Row::Row(const std::string& line) {
  std::istringstream cells(line);
  for (std::string cell; std::getline(cells, cell, '^');) {
    cells_.push_back(cell);
  }
  if (!cells_.empty() && cells_.back().ends_with('\r')) cells_.back().pop_back();
  for (const std::string& cell : cells_) {
    numbers_.push_back(std::strtod(cell.c_str(), nullptr));
  }
}

const std::string& Row::text(size_t column) const {
  static const std::string kNone;
  return column < cells_.size() ? cells_[column] : kNone;
}

std::vector<int> Row::numbers(size_t column, size_t count, size_t step) const {
  std::vector<int> result;
  for (size_t i = 0; i < count; ++i) {
    if (const int value = number(column + i * step)) result.push_back(value);
  }
  return result;
}

const Row& Table::operator[](int id) const {
  static const Row kNone;
  const auto place = places_.find(id);
  return place == places_.end() ? kNone : at(place->second);
}

const Table& Tables::operator[](const std::string& name) const {
  const auto [known, isNew] = read_.try_emplace(name);
  Table& table = known->second;
  if (!isNew) return table;
  constexpr size_t kId = 0;
  std::ifstream file(folder_ / (name + ".txt"));
  if (!file) std::cerr << "there is no table " << name << " in " << folder_.string() << std::endl;
  std::string line;
  std::getline(file, line);  // only counts the others
  while (std::getline(file, line)) {
    if (line.find_first_not_of("\r ") == line.npos) continue;
    table.emplace_back(line);
    table.places_.try_emplace(table.back().number(kId), table.size() - 1);
  }
  return table;
}

}  // namespace peer
