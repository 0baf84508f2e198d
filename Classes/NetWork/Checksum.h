#pragma once

#include <cstddef>
#include <cstdint>

namespace Halvorn::Net {

// Returns the checksum that ends every sent frame. It uses the lookup table of the common CRC-32, but in another way,
// so the results differ. For each byte of data, the checksum is shifted to the left by eight bits, and the byte is
// inserted at the right. Then the checksum is XORed with the table's entry for the byte that was shifted out.
uint32_t GenerateCRC32(const uint8_t* data, size_t length);

// Returns whether the last four bytes are the checksum of the bytes before them.
bool CheckCRC32(const uint8_t* data, size_t length);

}  // namespace Halvorn::Net
