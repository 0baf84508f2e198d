#pragma once

#include <cstddef>
#include <cstdint>

#include "peer/Tables.h"

namespace peer {

// Returns the id in a cell of a table row. The result has the type of Thing::id.
inline uint16_t idAt(const Row& row, size_t column) { return static_cast<uint16_t>(row.number(column)); }
// Returns the amount in a cell of a table row, such as a count or a price. The result has the type of Thing::count.
inline uint32_t amountAt(const Row& row, size_t column) { return static_cast<uint32_t>(row.number(column)); }

}  // namespace peer
