#include "Classes/Data/RowIndex.h"

#include <algorithm>

namespace Halvorn {

void RowIndex::finish(bool lastDuplicateWins) {
  const auto isBefore = [](const Entry& a, const Entry& b) { return a.key < b.key; };
  const auto haveSameKey = [](const Entry& a, const Entry& b) { return a.key == b.key; };

  // Most files are sorted already.
  if (!std::ranges::is_sorted(entries_, isBefore)) std::ranges::stable_sort(entries_, isBefore);

  // std::unique keeps the first of several equal entries. In reverse order, that is the last one.
  if (lastDuplicateWins) {
    const auto firstKept = std::unique(entries_.rbegin(), entries_.rend(), haveSameKey).base();
    entries_.erase(entries_.begin(), firstKept);
  } else {
    const auto endOfKept = std::unique(entries_.begin(), entries_.end(), haveSameKey);
    entries_.erase(endOfKept, entries_.end());
  }
}

}  // namespace Halvorn
