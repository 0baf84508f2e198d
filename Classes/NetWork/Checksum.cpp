#include "Classes/NetWork/Checksum.h"

#include <array>

namespace Halvorn::Net {
namespace {

using Table = std::array<uint32_t, 256>;

constexpr uint32_t ulPolynomial = 0x04C11DB7;

constexpr uint32_t reflect(uint32_t value, int bits) {
  uint32_t result = 0;
  for (int bit = 0; bit < bits; ++bit) {
    if (value >> bit & 1) result |= 1u << (bits - 1 - bit);
  }
  return result;
}

constexpr Table crc32_table = [] {
  Table table{};
  for (uint32_t index = 0; index < 256; ++index) {
    uint32_t value = reflect(index, 8) << 24;
    for (int bit = 0; bit < 8; ++bit) {
      value = value << 1 ^ (value >> 31 ? ulPolynomial : 0);
    }
    table[index] = reflect(value, 32);
  }
  return table;
}();

// What becomes of a register when zeros follow. It is linear in the register's bits, so four or eight steps at once
// are the sum of what they make of each of its bytes.
constexpr uint32_t followedByZeros(uint32_t value, int zeros) {
  for (; zeros > 0; --zeros) {
    value = crc32_table[value >> 24] ^ value << 8;
  }
  return value;
}

template <int Zeros>
constexpr std::array<Table, 4> steps = [] {
  std::array<Table, 4> tables{};
  for (uint32_t byte = 0; byte < 4; ++byte) {
    for (uint32_t value = 0; value < 256; ++value) {
      tables[byte][value] = followedByZeros(value << 8 * byte, Zeros);
    }
  }
  return tables;
}();

template <int Zeros>
uint32_t advance(uint32_t value) {
  const auto& table = steps<Zeros>;
  return table[0][value & 255] ^ table[1][value >> 8 & 255] ^ table[2][value >> 16 & 255] ^ table[3][value >> 24];
}

uint32_t bigEndian(const uint8_t* data) {
  return uint32_t{data[0]} << 24 | uint32_t{data[1]} << 16 | uint32_t{data[2]} << 8 | data[3];
}

}  // namespace

uint32_t GenerateCRC32(const uint8_t* data, size_t length) {
  uint32_t value = 0;
  for (; length >= 8; data += 8, length -= 8) {
    value = advance<8>(value) ^ advance<4>(bigEndian(data)) ^ bigEndian(data + 4);
  }
  for (; length > 0; ++data, --length) {
    value = crc32_table[value >> 24] ^ (value << 8 | *data);
  }
  return value;
}

bool CheckCRC32(const uint8_t* data, size_t length) {
  if (length < 4) return false;
  const uint8_t* sum = data + length - 4;
  return GenerateCRC32(data, length - 4) == (sum[0] | sum[1] << 8 | sum[2] << 16 | uint32_t{sum[3]} << 24);
}

}  // namespace Halvorn::Net
