#pragma once

#include <cstdint>

namespace Halvorn {

// Returns whether a bit is set in a mask, such as the mask of claimed rewards that an event has. Returns false if the
// mask has no bit with this index.
inline bool isBitSet(uint64_t mask, int bitIndex) {
  const bool exists = bitIndex >= 0 && bitIndex < 64;
  return exists && (mask & (uint64_t{1} << bitIndex)) != 0;
}

}  // namespace Halvorn
