#pragma once

#include <cstddef>
#include <cstdint>

namespace Halvorn::Net {

// The checksum of sent frames. It is a relative of CRC-32, not the common one: the table is that of the reflected
// CRC-32, but the register moves most significant byte first, and each byte of data enters at the bottom.
uint32_t GenerateCRC32(const uint8_t* data, size_t length);

// Whether the last four bytes are the checksum of those before them.
bool CheckCRC32(const uint8_t* data, size_t length);

}  // namespace Halvorn::Net
