#pragma once

#include <cstddef>
#include <cstdint>

#include "peer/Tables.h"

namespace peer {

// Cells of a table that describe a Thing, in the types of its fields.
inline uint16_t idAt(const Row& row, size_t column) { return static_cast<uint16_t>(row.number(column)); }
inline uint32_t amountAt(const Row& row, size_t column) { return static_cast<uint32_t>(row.number(column)); }

}  // namespace peer
