#pragma once

#include <cstddef>
#include <utility>

namespace Halvorn {

// Sorts lists of the player's things. Equals don't keep their order: they get the one that players know from the
// servers' own lists.
template <class List, class Before>
void exchangeSort(List& list, Before before) {
  for (size_t i = 0; i < list.size(); ++i) {
    for (size_t j = i + 1; j < list.size(); ++j) {
      if (before(list[j], list[i])) std::swap(list[i], list[j]);
    }
  }
}

}  // namespace Halvorn
