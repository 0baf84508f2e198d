#pragma once

#include <algorithm>
#include <cstdint>

namespace Halvorn {

// A value that is changed, but never leaves its range. Servers may send any numbers.
constexpr int32_t changed(int32_t value, int64_t by, int32_t most = INT32_MAX) {
  return static_cast<int32_t>(std::clamp<int64_t>(value + by, 0, std::max(most, 0)));
}

}  // namespace Halvorn
