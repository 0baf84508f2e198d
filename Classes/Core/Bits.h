#pragma once

#include <cstdint>

namespace Halvorn {

// Returns whether a bit is set in a mask, for example in an event's mask of claimed rewards. Returns false if the mask
// has no bit with this index.
inline bool isBitSet(uint64_t mask, int bitIndex) {
  const bool isValidIndex = bitIndex >= 0 && bitIndex < 64;
  return isValidIndex && (mask & (uint64_t{1} << bitIndex)) != 0;
}

}  // namespace Halvorn
