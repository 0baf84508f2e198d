#include "Classes/NetWork/Des.h"

#include <bit>

namespace Halvorn::Net {
namespace {

constexpr size_t kBlockSize = 8;  // bytes of a block, and of a key

// The parity bits of a key aren't used. The other 56 bits are split into halves.
constexpr int kHalfKeyBits = 28;
constexpr uint32_t kHalfKeyMask = (1u << kHalfKeyBits) - 1;

// --- The tables of the standard (FIPS 46-3) ---

// Tables for permute(). The first number in a table says which bit of the input becomes the first bit of the result,
// and so on. Bit 1 is the most significant one.
constexpr uint8_t kInitialPermutation[] = {58, 50, 42, 34, 26, 18, 10, 2, 60, 52, 44, 36, 28, 20, 12, 4,
                                           62, 54, 46, 38, 30, 22, 14, 6, 64, 56, 48, 40, 32, 24, 16, 8,
                                           57, 49, 41, 33, 25, 17, 9,  1, 59, 51, 43, 35, 27, 19, 11, 3,
                                           61, 53, 45, 37, 29, 21, 13, 5, 63, 55, 47, 39, 31, 23, 15, 7};
constexpr uint8_t kFinalPermutation[] = {40, 8, 48, 16, 56, 24, 64, 32, 39, 7, 47, 15, 55, 23, 63, 31,
                                         38, 6, 46, 14, 54, 22, 62, 30, 37, 5, 45, 13, 53, 21, 61, 29,
                                         36, 4, 44, 12, 52, 20, 60, 28, 35, 3, 43, 11, 51, 19, 59, 27,
                                         34, 2, 42, 10, 50, 18, 58, 26, 33, 1, 41, 9,  49, 17, 57, 25};
constexpr uint8_t kExpansion[] = {32, 1,  2,  3,  4,  5,  4,  5,  6,  7,  8,  9,  8,  9,  10, 11,
                                  12, 13, 12, 13, 14, 15, 16, 17, 16, 17, 18, 19, 20, 21, 20, 21,
                                  22, 23, 24, 25, 24, 25, 26, 27, 28, 29, 28, 29, 30, 31, 32, 1};
constexpr uint8_t kRoundPermutation[] = {16, 7, 20, 21, 29, 12, 28, 17, 1,  15, 23, 26, 5,  18, 31, 10,
                                         2,  8, 24, 14, 32, 27, 3,  9,  19, 13, 30, 6,  22, 11, 4,  25};
constexpr uint8_t kKeyPermutation1[] = {57, 49, 41, 33, 25, 17, 9,  1,  58, 50, 42, 34, 26, 18, 10, 2,  59, 51, 43,
                                        35, 27, 19, 11, 3,  60, 52, 44, 36, 63, 55, 47, 39, 31, 23, 15, 7,  62, 54,
                                        46, 38, 30, 22, 14, 6,  61, 53, 45, 37, 29, 21, 13, 5,  28, 20, 12, 4};
constexpr uint8_t kKeyPermutation2[] = {14, 17, 11, 24, 1,  5,  3,  28, 15, 6,  21, 10, 23, 19, 12, 4,
                                        26, 8,  16, 7,  27, 20, 13, 2,  41, 52, 31, 37, 47, 55, 30, 40,
                                        51, 45, 33, 48, 44, 49, 39, 56, 34, 53, 46, 42, 50, 36, 29, 32};

// Number of bits by which both halves of the key are rotated before each of the sixteen rounds.
constexpr uint8_t kKeyRotations[] = {1, 1, 2, 2, 2, 2, 2, 2, 1, 2, 2, 2, 2, 2, 2, 1};

// The S-boxes. In each round, eight groups of 6 bits are replaced by 4 bits each. Every group has an S-box of its own,
// which is a table with 4 rows of 16 replacements.
constexpr uint8_t kSubstitutionBoxes[8][64] = {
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

// --- Steps of the cipher ---

// Returns the bits of the value whose numbers are in the table, in the order of the table. `width` is the number of
// bits of the value. Bit 1 is the most significant one.
template <size_t N>
uint64_t permute(uint64_t value, int width, const uint8_t (&table)[N]) {
  uint64_t result = 0;
  for (const uint8_t bitNumber : table) {
    const uint64_t bit = (value >> (width - bitNumber)) & 1;
    result = (result << 1) | bit;
  }
  return result;
}

uint64_t loadBigEndian(const uint8_t* bytes) {
  uint64_t value = 0;
  for (size_t i = 0; i < kBlockSize; ++i) {
    value = value << 8 | bytes[i];
  }
  return value;
}

void storeBigEndian(uint64_t value, uint8_t* bytes) {
  for (size_t i = kBlockSize; i > 0; --i) {
    bytes[i - 1] = static_cast<uint8_t>(value);
    value >>= 8;
  }
}

// Rotates one half of the key to the left.
uint32_t rotateHalfKey(uint32_t half, int bits) {
  return (half << bits | half >> (kHalfKeyBits - bits)) & kHalfKeyMask;
}

// Returns the value with which a round changes one half of the block. It depends on the other half and the round's key.
uint32_t roundFunction(uint32_t half, uint64_t roundKey) {
  const uint64_t mixed = permute(half, 32, kExpansion) ^ roundKey;

  // Replaces each group of 6 bits by 4 bits from its table. The outer two bits of the group select the row, the inner
  // four the column.
  uint32_t substituted = 0;
  for (int group = 0; group < 8; ++group) {
    const int shift = 42 - 6 * group;  // the first group has the highest bits
    const unsigned bits = (mixed >> shift) & 0b111111;
    const unsigned row = ((bits >> 4) & 0b10) | (bits & 0b1);
    const unsigned column = (bits >> 1) & 0b1111;
    substituted = (substituted << 4) | kSubstitutionBoxes[group][16 * row + column];
  }
  return static_cast<uint32_t>(permute(substituted, 32, kRoundPermutation));
}

// Returns the result of ecb_crypt and cbc_crypt: 0 if the mode asks for the missing hardware device, otherwise 1.
int resultForMode(unsigned mode) { return mode & DES_HW ? 0 : 1; }

}  // namespace

DesKeys des_setkey(const uint8_t* key) {
  const uint64_t permutedKey = permute(loadBigEndian(key), 64, kKeyPermutation1);
  uint32_t left = permutedKey >> kHalfKeyBits;
  uint32_t right = permutedKey & kHalfKeyMask;

  DesKeys roundKeys;
  for (size_t round = 0; round < roundKeys.size(); ++round) {
    left = rotateHalfKey(left, kKeyRotations[round]);
    right = rotateHalfKey(right, kKeyRotations[round]);
    const uint64_t joinedHalves = uint64_t{left} << kHalfKeyBits | right;
    roundKeys[round] = permute(joinedHalves, 2 * kHalfKeyBits, kKeyPermutation2);
  }
  return roundKeys;
}

void des_crypt(const DesKeys& roundKeys, uint8_t* block, bool decrypt) {
  const uint64_t permutedBlock = permute(loadBigEndian(block), 64, kInitialPermutation);
  uint32_t left = permutedBlock >> 32;
  uint32_t right = static_cast<uint32_t>(permutedBlock);

  for (size_t round = 0; round < roundKeys.size(); ++round) {
    const size_t keyIndex = decrypt ? roundKeys.size() - 1 - round : round;
    const uint32_t nextRight = left ^ roundFunction(right, roundKeys[keyIndex]);
    left = right;
    right = nextRight;
  }
  // The loop has swapped the halves in each round. The standard doesn't swap them in the last one, so `right` comes
  // first here.
  const uint64_t joinedHalves = uint64_t{right} << 32 | left;
  storeBigEndian(permute(joinedHalves, 64, kFinalPermutation), block);
}

void des_setparity(uint8_t* key) {
  for (size_t i = 0; i < kBlockSize; ++i) {
    const unsigned keyBits = key[i] & 0xFE;
    const bool needsParityBit = std::popcount(keyBits) % 2 == 0;
    key[i] = static_cast<uint8_t>(keyBits | (needsParityBit ? 1 : 0));
  }
}

int ecb_crypt(const uint8_t* key, uint8_t* buffer, size_t length, unsigned mode) {
  const bool decrypt = mode & DES_DECRYPT;
  const DesKeys roundKeys = des_setkey(key);
  for (size_t offset = 0; offset < length; offset += kBlockSize) {
    des_crypt(roundKeys, buffer + offset, decrypt);
  }
  return resultForMode(mode);
}

int cbc_crypt(const uint8_t* key, uint8_t* buffer, size_t length, unsigned mode, uint8_t* ivec) {
  const bool decrypt = mode & DES_DECRYPT;
  const DesKeys roundKeys = des_setkey(key);

  uint64_t previousBlock = loadBigEndian(ivec);  // encrypted form of the previous block
  for (size_t offset = 0; offset < length; offset += kBlockSize) {
    uint8_t* block = buffer + offset;
    if (decrypt) {
      const uint64_t encryptedBlock = loadBigEndian(block);
      des_crypt(roundKeys, block, decrypt);
      storeBigEndian(loadBigEndian(block) ^ previousBlock, block);
      previousBlock = encryptedBlock;
    } else {
      storeBigEndian(loadBigEndian(block) ^ previousBlock, block);
      des_crypt(roundKeys, block, decrypt);
      previousBlock = loadBigEndian(block);
    }
  }
  storeBigEndian(previousBlock, ivec);
  return resultForMode(mode);
}

}  // namespace Halvorn::Net
