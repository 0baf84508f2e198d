#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

namespace Halvorn {

// Keeps of what is picked as food no more than the eater still takes. `worth` tells the experience in each of them.
template <typename Worth>
void dropSurplus(std::vector<uint64_t>& food, int64_t needed, Worth worth) {
  size_t kept = 0;
  for (int64_t gained = 0; kept < food.size() && gained < needed; ++kept) {
    gained += worth(food[kept]);
  }
  food.resize(kept);
}

}  // namespace Halvorn
