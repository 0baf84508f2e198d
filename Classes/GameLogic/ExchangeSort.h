#pragma once

#include <cstddef>
#include <utility>

namespace Halvorn {

// Sorts a list of the player's objects by swapping pairs. `isBefore` returns whether its first argument comes before
// the second one. Equal elements don't keep their order, but end up in the order that players know from the server's
// lists.
template <class List, class Compare>
void exchangeSort(List& list, Compare isBefore) {
  for (size_t i = 0; i < list.size(); ++i) {
    for (size_t j = i + 1; j < list.size(); ++j) {
      if (isBefore(list[j], list[i])) std::swap(list[i], list[j]);
    }
  }
}

}  // namespace Halvorn
