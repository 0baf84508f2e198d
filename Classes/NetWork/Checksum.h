#pragma once

#include <cstddef>
#include <cstdint>

namespace Halvorn::Net {

// Returns the checksum that ends every sent frame. It uses the table of the common CRC-32 (the reflected one), but has
// other results: each byte of data shifts the checksum to the left by eight bits and becomes its lowest byte. The byte
// that is shifted out selects the entry of the table that is combined with the checksum.
uint32_t GenerateCRC32(const uint8_t* data, size_t length);

// Returns whether the last four bytes are the checksum of the bytes before them.
bool CheckCRC32(const uint8_t* data, size_t length);

}  // namespace Halvorn::Net
