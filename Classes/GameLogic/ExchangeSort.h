#pragma once

#include <cstddef>
#include <utility>

namespace Halvorn {

// Sorts a list by exchanging pairs of elements. `isBefore` returns whether its first argument comes before the second
// one.
//
// Lists of the player's objects use this function in place of std::sort, because it puts equal elements into the order
// that players know from the servers' lists.
template <class List, class Compare>
void exchangeSort(List& list, Compare isBefore) {
  for (size_t i = 0; i < list.size(); ++i) {
    for (size_t j = i + 1; j < list.size(); ++j) {
      if (isBefore(list[j], list[i])) std::swap(list[i], list[j]);
    }
  }
}

}  // namespace Halvorn
