#pragma once

#include <algorithm>
#include <concepts>
#include <cstdint>
#include <limits>

namespace Halvorn {

// For sums of what servers send: one that grows out of its range stays at its end.
template <std::integral T>
requires(sizeof(T) <= 4) void addTo(T& sum, int64_t more) {
  using Range = std::numeric_limits<T>;
  sum = static_cast<T>(std::clamp<int64_t>(int64_t{sum} + more, Range::min(), Range::max()));
}

}  // namespace Halvorn
