#include "Classes/NetWork/Ciphers.h"

#include <algorithm>
#include <bit>
#include <cstring>

#include "engine/Device.h"

namespace Halvorn::Net {
namespace {

// The tables of the standard (FIPS 46-3). They count bits from 1, the most significant one.
constexpr uint8_t kInitial[] = {58, 50, 42, 34, 26, 18, 10, 2,  60, 52, 44, 36, 28, 20, 12, 4,  62, 54, 46, 38, 30, 22,
                                14, 6,  64, 56, 48, 40, 32, 24, 16, 8,  57, 49, 41, 33, 25, 17, 9,  1,  59, 51, 43, 35,
                                27, 19, 11, 3,  61, 53, 45, 37, 29, 21, 13, 5,  63, 55, 47, 39, 31, 23, 15, 7};
constexpr uint8_t kFinal[] = {40, 8,  48, 16, 56, 24, 64, 32, 39, 7,  47, 15, 55, 23, 63, 31, 38, 6,  46, 14, 54, 22,
                              62, 30, 37, 5,  45, 13, 53, 21, 61, 29, 36, 4,  44, 12, 52, 20, 60, 28, 35, 3,  43, 11,
                              51, 19, 59, 27, 34, 2,  42, 10, 50, 18, 58, 26, 33, 1,  41, 9,  49, 17, 57, 25};
constexpr uint8_t kExpansion[] = {32, 1,  2,  3,  4,  5,  4,  5,  6,  7,  8,  9,  8,  9,  10, 11,
                                  12, 13, 12, 13, 14, 15, 16, 17, 16, 17, 18, 19, 20, 21, 20, 21,
                                  22, 23, 24, 25, 24, 25, 26, 27, 28, 29, 28, 29, 30, 31, 32, 1};
constexpr uint8_t kRoundEnd[] = {16, 7, 20, 21, 29, 12, 28, 17, 1,  15, 23, 26, 5,  18, 31, 10,
                                 2,  8, 24, 14, 32, 27, 3,  9,  19, 13, 30, 6,  22, 11, 4,  25};
constexpr uint8_t kKeyChoice1[] = {57, 49, 41, 33, 25, 17, 9,  1,  58, 50, 42, 34, 26, 18, 10, 2,  59, 51, 43,
                                   35, 27, 19, 11, 3,  60, 52, 44, 36, 63, 55, 47, 39, 31, 23, 15, 7,  62, 54,
                                   46, 38, 30, 22, 14, 6,  61, 53, 45, 37, 29, 21, 13, 5,  28, 20, 12, 4};
constexpr uint8_t kKeyChoice2[] = {14, 17, 11, 24, 1,  5,  3,  28, 15, 6,  21, 10, 23, 19, 12, 4,
                                   26, 8,  16, 7,  27, 20, 13, 2,  41, 52, 31, 37, 47, 55, 30, 40,
                                   51, 45, 33, 48, 44, 49, 39, 56, 34, 53, 46, 42, 50, 36, 29, 32};
constexpr uint8_t kKeyShifts[] = {1, 1, 2, 2, 2, 2, 2, 2, 1, 2, 2, 2, 2, 2, 2, 1};
constexpr uint8_t kSubstitution[8][64] = {
    {14, 4,  13, 1, 2,  15, 11, 8, 3, 10, 6, 12, 5,  9,  0,  7,  0,  15, 7,  4,  14, 2,
     13, 1,  10, 6, 12, 11, 9,  5, 3, 8,  4, 1,  14, 8,  13, 6,  2,  11, 15, 12, 9,  7,
     3,  10, 5,  0, 15, 12, 8,  2, 4, 9,  1, 7,  5,  11, 3,  14, 10, 0,  6,  13},
    {15, 1,  8, 14, 6,  11, 3,  4, 9, 7, 2,  13, 12, 0, 5, 10, 3,  13, 4,  7, 15, 2,  8, 14, 12, 0, 1, 10, 6, 9, 11, 5,
     0,  14, 7, 11, 10, 4,  13, 1, 5, 8, 12, 6,  9,  3, 2, 15, 13, 8,  10, 1, 3,  15, 4, 2,  11, 6, 7, 12, 0, 5, 14, 9},
    {10, 0,  9,  14, 6, 3,  15, 5,  1,  13, 12, 7, 11, 4,  2,  8,  13, 7, 0,  9, 3, 4,
     6,  10, 2,  8,  5, 14, 12, 11, 15, 1,  13, 6, 4,  9,  8,  15, 3,  0, 11, 1, 2, 12,
     5,  10, 14, 7,  1, 10, 13, 0,  6,  9,  8,  7, 4,  15, 14, 3,  11, 5, 2,  12},
    {7, 13, 14, 3, 0, 6,  9, 10, 1,  2, 8,  5, 11, 12, 4,  15, 13, 8,  11, 5, 6, 15,
     0, 3,  4,  7, 2, 12, 1, 10, 14, 9, 10, 6, 9,  0,  12, 11, 7,  13, 15, 1, 3, 14,
     5, 2,  8,  4, 3, 15, 0, 6,  10, 1, 13, 8, 9,  4,  5,  11, 12, 7,  2,  14},
    {2,  12, 4, 1,  7,  10, 11, 6, 8, 5,  3, 15, 13, 0,  14, 9,  14, 11, 2,  12, 4,  7,
     13, 1,  5, 0,  15, 10, 3,  9, 8, 6,  4, 2,  1,  11, 10, 13, 7,  8,  15, 9,  12, 5,
     6,  3,  0, 14, 11, 8,  12, 7, 1, 14, 2, 13, 6,  15, 0,  9,  10, 4,  5,  3},
    {12, 1,  10, 15, 9,  2,  6, 8,  0, 13, 3,  4,  14, 7,  5, 11, 10, 15, 4, 2, 7, 12,
     9,  5,  6,  1,  13, 14, 0, 11, 3, 8,  9,  14, 15, 5,  2, 8,  12, 3,  7, 0, 4, 10,
     1,  13, 11, 6,  4,  3,  2, 12, 9, 5,  15, 10, 11, 14, 1, 7,  6,  0,  8, 13},
    {4, 11, 2,  14, 15, 0, 8, 13, 3,  12, 9, 7, 5, 10, 6, 1, 13, 0,  11, 7, 4, 9, 1,  10, 14, 3, 5, 12, 2,  15, 8, 6,
     1, 4,  11, 13, 12, 3, 7, 14, 10, 15, 6, 8, 0, 5,  9, 2, 6,  11, 13, 8, 1, 4, 10, 7,  9,  5, 0, 15, 14, 2,  3, 12},
    {13, 2, 8, 4, 6,  15, 11, 1, 10, 9,  3,  14, 5, 0, 12, 7, 1, 15, 13, 8, 10, 3, 7,  4,  12, 5, 6, 11, 0, 14, 9, 2, 7,
     11, 4, 1, 9, 12, 14, 2,  0, 6,  10, 13, 15, 3, 5, 8,  2, 1, 14, 7,  4, 10, 8, 13, 15, 12, 9, 0, 3,  5, 6,  11}};

// Picks bits of a value that is `bits` wide, in the table's order.
template <size_t N>
uint64_t pick(uint64_t value, int bits, const uint8_t (&table)[N]) {
  uint64_t result = 0;
  for (const uint8_t bit : table) {
    result = result << 1 | (value >> (bits - bit) & 1);
  }
  return result;
}

uint64_t load(const uint8_t* bytes) {
  uint64_t value = 0;
  for (int i = 0; i < 8; ++i) {
    value = value << 8 | bytes[i];
  }
  return value;
}

void store(uint64_t value, uint8_t* bytes) {
  for (int i = 7; i >= 0; --i, value >>= 8) {
    bytes[i] = static_cast<uint8_t>(value);
  }
}

uint32_t round(uint32_t half, uint64_t key) {
  const uint64_t mixed = pick(half, 32, kExpansion) ^ key;
  uint32_t result = 0;
  for (int box = 0; box < 8; ++box) {
    const unsigned six = mixed >> (42 - 6 * box) & 63;
    const unsigned row = (six >> 4 & 2) | (six & 1), column = six >> 1 & 15;
    result = result << 4 | kSubstitution[box][16 * row + column];
  }
  return static_cast<uint32_t>(pick(result, 32, kRoundEnd));
}

char xorKeys[256][NP_XORKeyLen];

// Output byte `to(j)` of each group takes input byte `from(j)`.
template <class From, class To>
bool reorder(uint8_t* buffer, size_t length, std::string_view swapKey, From from, To to) {
  uint8_t digits[4];
  if (!CheckSwapKey(swapKey, digits, 4)) return false;
  for (; length >= 4; buffer += 4, length -= 4) {
    uint8_t group[4];
    std::memcpy(group, buffer, 4);
    for (int j = 0; j < 4; ++j) {
      buffer[to(digits, j)] = group[from(digits, j)];
    }
  }
  return true;
}
constexpr auto inOrder = [](const uint8_t*, int j) { return j; };
constexpr auto byKey = [](const uint8_t* digits, int j) { return digits[j] - 1; };

}  // namespace

DesKeys des_setkey(const uint8_t* key) {
  const uint64_t chosen = pick(load(key), 64, kKeyChoice1);
  uint32_t left = chosen >> 28, right = chosen & 0xFFFFFFF;
  const auto turn = [](uint32_t half, int bits) { return (half << bits | half >> (28 - bits)) & 0xFFFFFFF; };
  DesKeys keys;
  for (size_t i = 0; i < keys.size(); ++i) {
    left = turn(left, kKeyShifts[i]);
    right = turn(right, kKeyShifts[i]);
    keys[i] = pick(uint64_t{left} << 28 | right, 56, kKeyChoice2);
  }
  return keys;
}

void des_crypt(const DesKeys& keys, uint8_t* block, bool decrypt) {
  const uint64_t start = pick(load(block), 64, kInitial);
  uint32_t left = start >> 32, right = static_cast<uint32_t>(start);
  for (size_t i = 0; i < keys.size(); ++i) {
    const uint32_t next = left ^ round(right, keys[decrypt ? keys.size() - 1 - i : i]);
    left = right;
    right = next;
  }
  store(pick(uint64_t{right} << 32 | left, 64, kFinal), block);
}

void des_setparity(uint8_t* key) {
  for (int i = 0; i < 8; ++i) {
    key[i] = (key[i] & 0xFE) | (std::popcount(static_cast<unsigned>(key[i] >> 1)) % 2 == 0);
  }
}

int ecb_crypt(const uint8_t* key, uint8_t* buffer, size_t length, unsigned mode) {
  const DesKeys keys = des_setkey(key);
  for (size_t at = 0; at < length; at += 8) {
    des_crypt(keys, buffer + at, mode & DES_DECRYPT);
  }
  return !(mode & DES_HW);
}

int cbc_crypt(const uint8_t* key, uint8_t* buffer, size_t length, unsigned mode, uint8_t* ivec) {
  const DesKeys keys = des_setkey(key);
  uint64_t chain = load(ivec);
  for (size_t at = 0; at < length; at += 8) {
    uint8_t* block = buffer + at;
    if (mode & DES_DECRYPT) {
      const uint64_t cipher = load(block);
      des_crypt(keys, block, true);
      store(load(block) ^ chain, block);
      chain = cipher;
    } else {
      store(load(block) ^ chain, block);
      des_crypt(keys, block, false);
      chain = load(block);
    }
  }
  store(chain, ivec);
  return !(mode & DES_HW);
}

void XORCrypt(uint8_t* buffer, size_t length, const uint8_t* sharedKey) {
  // Its own copy: the buffer could overlap the caller's, which would have to be read again for each byte.
  uint8_t key[NP_XORKeyLen];
  std::memcpy(key, sharedKey, sizeof key);
  const size_t words = length / 4 * 4;
  size_t i = 0;
  for (; i + 16 <= words; i += 16) {
    for (size_t j = 0; j < 16; ++j) {
      buffer[i + j] ^= key[j];
    }
  }
  for (; i < words; ++i) {
    buffer[i] ^= key[i % 16];
  }
  for (; i < length; ++i) {
    buffer[i] ^= key[i - words];
  }
}

void generateXORKey() {
  constexpr char characters[] = "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789";
  for (auto& key : xorKeys) {
    for (char& character : key) {
      character = characters[engine::randomInt(0, 61)];
    }
  }
}

std::string_view randXORKey() { return {xorKeys[engine::randomInt(0, 255)], NP_XORKeyLen}; }

std::string randSWAPKey() {
  std::string key = "1234";
  for (int steps = engine::randomInt(0, 22); steps >= 0; --steps) {
    std::next_permutation(key.begin(), key.end());
  }
  return key;
}

bool CheckSwapKey(std::string_view text, uint8_t* digits, size_t length) {
  if (text.size() != length || text.find_first_not_of("1234") != text.npos) return false;
  std::transform(text.begin(), text.end(), digits, [](char digit) { return digit - '0'; });
  return true;
}

bool SWAPCrypt(uint8_t* buffer, size_t length, std::string_view swapKey) {
  return reorder(buffer, length, swapKey, byKey, inOrder);
}

bool SWAPDecrypt(uint8_t* buffer, size_t length, std::string_view swapKey) {
  return reorder(buffer, length, swapKey, inOrder, byKey);
}

}  // namespace Halvorn::Net
