#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

namespace Halvorn {

// Index of a table's rows by the value of one column, the key.
class RowIndex {
 public:
  struct Entry {
    int32_t key;
    uint32_t position;  // position of the row in the table
  };

  // To fill the index, call clear(), then add() for each row in the order of the table, then finish(). If several rows
  // have the same key, finish() keeps only the last of them if `lastDuplicateWins` is set, else only the first.
  void clear() { entries_.clear(); }
  void add(int32_t key, size_t position) { entries_.push_back({key, static_cast<uint32_t>(position)}); }
  void finish(bool lastDuplicateWins);

  // Returns the position in the table of the row with the key, or -1 if there is none.
  int64_t find(int32_t key) const {
    if (entries_.empty()) return -1;

    // Binary search without a branch in the loop. The processor would often guess such a branch wrongly.
    const Entry* candidates = entries_.data();
    size_t count = entries_.size();
    while (count > 1) {
      const size_t half = count / 2;
      const bool isBehindFirstHalf = candidates[half - 1].key < key;
      candidates += half * isBehindFirstHalf;
      count -= half;
    }
    return candidates->key == key ? int64_t{candidates->position} : -1;
  }

  // Returns one entry for each key, in ascending order of the keys.
  const std::vector<Entry>& entries() const { return entries_; }

 private:
  std::vector<Entry> entries_;
};

}  // namespace Halvorn
