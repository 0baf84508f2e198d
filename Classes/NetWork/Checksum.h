#pragma once

#include <cstddef>
#include <cstdint>

namespace Halvorn::Net {

// Returns the checksum that ends every sent frame. It resembles the common CRC-32, but has other results: it uses the
// table of the reflected CRC-32, while its register is shifted to the left and takes in each byte of data at the
// bottom.
uint32_t GenerateCRC32(const uint8_t* data, size_t length);

// Returns whether the last four bytes are the checksum of the bytes before them.
bool CheckCRC32(const uint8_t* data, size_t length);

}  // namespace Halvorn::Net
