#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

namespace Halvorn {

// Index of a table's rows by the value of one column, the key.
class RowIndex {
 public:
  // Fills the index: clear(), add() for each row in the order of the table, then finish(). If several rows have the
  // same key, the index contains the last one if `lastWins` is set, else the first one.
  void clear() { entries_.clear(); }
  void add(int32_t key, size_t row) { entries_.push_back({key, static_cast<uint32_t>(row)}); }
  void finish(bool lastWins);

  // Returns the position of a row in the table, or -1 if no row has the key. This binary search multiplies instead of
  // branching, because the processor can't predict such branches.
  int64_t find(int32_t key) const {
    if (entries_.empty()) return -1;

    const Entry* candidates = entries_.data();
    size_t count = entries_.size();
    while (count > 1) {
      const size_t half = count / 2;
      const bool isBehindHalf = candidates[half - 1].key < key;
      candidates += half * isBehindHalf;
      count -= half;
    }
    return candidates->key == key ? int64_t{candidates->row} : -1;
  }

  // These functions list the rows in ascending order of their keys. The operator returns the row's position in the
  // table.
  size_t size() const { return entries_.size(); }
  uint32_t operator[](size_t index) const { return entries_[index].row; }

 private:
  struct Entry {
    int32_t key;
    uint32_t row;  // position in the table
  };
  std::vector<Entry> entries_;  // sorted by key
};

}  // namespace Halvorn
