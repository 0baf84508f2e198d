#pragma once

#include <cstddef>
#include <cstdint>

#include "peer/Tables.h"

namespace peer {

// Both functions return a number from a table row, in the type that `Thing` has for it: the first one an id, and the
// second one a count, a price or another amount.
inline uint16_t idAt(const Row& row, size_t column) { return static_cast<uint16_t>(row.number(column)); }
inline uint32_t amountAt(const Row& row, size_t column) { return static_cast<uint32_t>(row.number(column)); }

}  // namespace peer
