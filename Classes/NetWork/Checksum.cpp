#include "Classes/NetWork/Checksum.h"

#include <array>

namespace Halvorn::Net {
namespace {

constexpr uint32_t ulPolynomial = 0x04C11DB7;  // polynomial of the common CRC-32

// Values of a function of one byte, by that byte.
using Table = std::array<uint32_t, 256>;

// Returns the lowest bits of the value in reverse order. `bits` is their number.
constexpr uint32_t reflect(uint32_t value, int bits) {
  uint32_t result = 0;
  for (int bit = 0; bit < bits; ++bit) {
    const bool isSet = value >> bit & 1;
    if (isSet) result |= 1u << (bits - 1 - bit);
  }
  return result;
}

// The table of the reflected CRC-32.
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
  return crc32_table[checksum >> 24] ^ (checksum << 8 | byte);
}

// Returns the new checksum after this number of zero bytes.
constexpr uint32_t appendZeros(uint32_t checksum, int zeros) {
  for (int i = 0; i < zeros; ++i) {
    checksum = appendByte(checksum, 0);
  }
  return checksum;
}

// Results of appendZeros for checksums of which only one byte isn't 0. The first table is for the lowest byte, the last
// one for the highest byte.
template <int Zeros>
constexpr std::array<Table, 4> zeroTables = [] {
  std::array<Table, 4> tables{};
  for (uint32_t byte = 0; byte < 4; ++byte) {
    for (uint32_t value = 0; value < 256; ++value) {
      tables[byte][value] = appendZeros(value << 8 * byte, Zeros);
    }
  }
  return tables;
}();

// Returns the same as appendZeros, but much faster. Each bit of the checksum changes the result independently of the
// others. So the result for the checksum is the XOR of the results for its four bytes, which are looked up in tables.
template <int Zeros>
uint32_t appendZerosFast(uint32_t checksum) {
  const std::array<Table, 4>& tables = zeroTables<Zeros>;
  return tables[0][checksum & 255] ^ tables[1][checksum >> 8 & 255] ^ tables[2][checksum >> 16 & 255] ^
         tables[3][checksum >> 24];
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

  // Appends eight bytes at once. As in appendZerosFast, the parts don't influence each other, so the new checksum is
  // the XOR of three results: the old checksum followed by eight zeros, the first half of the data followed by four
  // zeros, and the second half.
  for (; length >= 8; data += 8, length -= 8) {
    const uint32_t firstHalf = loadBigEndian(data);
    const uint32_t secondHalf = loadBigEndian(data + 4);
    checksum = appendZerosFast<8>(checksum) ^ appendZerosFast<4>(firstHalf) ^ secondHalf;
  }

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
