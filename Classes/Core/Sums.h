#pragma once

#include <algorithm>
#include <concepts>
#include <cstdint>
#include <limits>

namespace Halvorn {

// For sums of what servers send: one that grows out of its range stays at its end.
template <std::integral T>
  requires(sizeof(T) <= 4)
void addClamped(T& sum, int64_t more) {
  using Range = std::numeric_limits<T>;
  sum = static_cast<T>(std::clamp<int64_t>(int64_t{sum} + more, Range::min(), Range::max()));
}

// A value that is changed, but never leaves its range. Servers may send any numbers.
constexpr int32_t changed(int32_t value, int64_t by, int32_t most = INT32_MAX) {
  return static_cast<int32_t>(std::clamp<int64_t>(value + by, 0, std::max(most, 0)));
}

}  // namespace Halvorn
