#include "Classes/NetWork/Checksum.h"

#include <array>

namespace Halvorn::Net {
namespace {

constexpr uint32_t ulPolynomial = 0x04C11DB7;  // polynomial of the common CRC-32

// A lookup table with an entry for each value of a byte.
using Table = std::array<uint32_t, 256>;

// Returns the lowest `bitCount` bits of the value in reverse order.
constexpr uint32_t reflect(uint32_t value, int bitCount) {
  uint32_t result = 0;
  for (int bit = 0; bit < bitCount; ++bit) {
    const bool isSet = (value >> bit) & 1;
    const int reflectedBit = bitCount - 1 - bit;
    if (isSet) result |= 1u << reflectedBit;
  }
  return result;
}

// The lookup table of the common CRC-32, in its reflected form.
constexpr Table crc32_table = [] {
  Table table{};
  for (uint32_t index = 0; index < 256; ++index) {
    uint32_t value = reflect(index, 8) << 24;
    for (int bit = 0; bit < 8; ++bit) {
      const bool isHighestBitSet = value >> 31;
      value <<= 1;
      if (isHighestBitSet) value ^= ulPolynomial;
    }
    table[index] = reflect(value, 32);
  }
  return table;
}();

// Returns the new checksum after one more byte of data.
constexpr uint32_t appendByte(uint32_t checksum, uint8_t byte) {
  const uint32_t shiftedOutByte = checksum >> 24;
  return ((checksum << 8) | byte) ^ crc32_table[shiftedOutByte];
}

// --- A faster way to append several bytes ---
//
// Each bit of a checksum changes the later checksums independently of the other bits. So a checksum can be split into
// parts, for example its four bytes. The result for the whole checksum is the XOR of the results for the parts.

// Returns the new checksum after this number of zero bytes.
constexpr uint32_t appendZeros(uint32_t checksum, int zeroCount) {
  for (int i = 0; i < zeroCount; ++i) {
    checksum = appendByte(checksum, 0);
  }
  return checksum;
}

// Lookup tables with the results of appendZeros: one table for each byte of a checksum, the lowest byte first. An entry
// is the result for a checksum whose other three bytes are 0.
template <int ZeroCount>
constexpr std::array<Table, 4> zeroTables = [] {
  std::array<Table, 4> tables{};
  for (uint32_t byteIndex = 0; byteIndex < 4; ++byteIndex) {
    for (uint32_t byte = 0; byte < 256; ++byte) {
      const uint32_t checksumPart = byte << (8 * byteIndex);
      tables[byteIndex][byte] = appendZeros(checksumPart, ZeroCount);
    }
  }
  return tables;
}();

// Does the same as appendZeros, but looks up the result for each byte of the checksum, and combines the four results.
template <int ZeroCount>
uint32_t appendZerosFast(uint32_t checksum) {
  uint32_t result = 0;
  for (const Table& table : zeroTables<ZeroCount>) {
    const uint32_t lowestByte = checksum & 0xFF;
    result ^= table[lowestByte];
    checksum >>= 8;
  }
  return result;
}

uint32_t loadBigEndian(const uint8_t* bytes) {
  return uint32_t{bytes[0]} << 24 | uint32_t{bytes[1]} << 16 | uint32_t{bytes[2]} << 8 | bytes[3];
}

uint32_t loadLittleEndian(const uint8_t* bytes) {
  return uint32_t{bytes[3]} << 24 | uint32_t{bytes[2]} << 16 | uint32_t{bytes[1]} << 8 | bytes[0];
}

}  // namespace

uint32_t GenerateCRC32(const uint8_t* data, size_t length) {
  uint32_t checksum = 0;

  // Appends eight bytes at once, which is about four times as fast as one by one. The new checksum is the XOR of three
  // parts: the old checksum followed by eight zero bytes, the first half of the data followed by four zero bytes, and
  // the second half.
  for (; length >= 8; data += 8, length -= 8) {
    const uint32_t firstHalf = loadBigEndian(data);
    const uint32_t secondHalf = loadBigEndian(data + 4);
    checksum = appendZerosFast<8>(checksum) ^ appendZerosFast<4>(firstHalf) ^ secondHalf;
  }

  // Appends the last bytes one by one.
  for (; length > 0; ++data, --length) {
    checksum = appendByte(checksum, *data);
  }
  return checksum;
}

bool CheckCRC32(const uint8_t* data, size_t length) {
  constexpr size_t kChecksumSize = 4;
  if (length < kChecksumSize) return false;
  const size_t dataLength = length - kChecksumSize;
  return GenerateCRC32(data, dataLength) == loadLittleEndian(data + dataLength);
}

}  // namespace Halvorn::Net
