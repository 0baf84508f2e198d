#pragma once

#include <algorithm>
#include <concepts>
#include <cstdint>
#include <limits>

// Sums of numbers that servers send. A server can send any number, so a sum can leave the range of its type. With these
// functions, it then becomes the nearest number inside the range.
namespace Halvorn {

// Adds an amount to a number. The sum stays within the range of the number's type.
template <std::integral T>
  requires(sizeof(T) <= 4)
void addClamped(T& sum, int64_t amount) {
  using Range = std::numeric_limits<T>;
  sum = static_cast<T>(std::clamp<int64_t>(int64_t{sum} + amount, Range::min(), Range::max()));
}

// Returns the sum of a number and an amount. The sum stays within the range from 0 to `highest`. If `highest` is
// negative, the sum is 0.
constexpr int32_t clampedSum(int32_t value, int64_t amount, int32_t highest = INT32_MAX) {
  return static_cast<int32_t>(std::clamp<int64_t>(value + amount, 0, std::max(highest, 0)));
}

}  // namespace Halvorn
