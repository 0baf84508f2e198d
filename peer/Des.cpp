#include "peer/Des.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <utility>

namespace peer {
namespace {

constexpr size_t kBlockSize = 8;  // bytes
constexpr size_t kRounds = 16;
constexpr int kHalfKeyBits = 28;
constexpr uint32_t kHalfKeyMask = (1u << kHalfKeyBits) - 1;

// --- The tables of the DES standard (FIPS 46-3) ---

// Each of these tables rearranges the bits of a value, see permute(). Its entries are the numbers of the old bits, in
// their new order. Bit 1 is the most significant one.
constexpr std::array<uint8_t, 64> kInitialPermutation{58, 50, 42, 34, 26, 18, 10, 2, 60, 52, 44, 36, 28, 20, 12, 4,
                                                      62, 54, 46, 38, 30, 22, 14, 6, 64, 56, 48, 40, 32, 24, 16, 8,
                                                      57, 49, 41, 33, 25, 17, 9,  1, 59, 51, 43, 35, 27, 19, 11, 3,
                                                      61, 53, 45, 37, 29, 21, 13, 5, 63, 55, 47, 39, 31, 23, 15, 7};
constexpr std::array<uint8_t, 48> kExpansion{32, 1,  2,  3,  4,  5,  4,  5,  6,  7,  8,  9,  8,  9,  10, 11,
                                             12, 13, 12, 13, 14, 15, 16, 17, 16, 17, 18, 19, 20, 21, 20, 21,
                                             22, 23, 24, 25, 24, 25, 26, 27, 28, 29, 28, 29, 30, 31, 32, 1};
constexpr std::array<uint8_t, 32> kRoundPermutation{16, 7, 20, 21, 29, 12, 28, 17, 1,  15, 23, 26, 5,  18, 31, 10,
                                                    2,  8, 24, 14, 32, 27, 3,  9,  19, 13, 30, 6,  22, 11, 4,  25};
constexpr std::array<uint8_t, 56> kKeyPermutation1{
    57, 49, 41, 33, 25, 17, 9,  1, 58, 50, 42, 34, 26, 18, 10, 2, 59, 51, 43, 35, 27, 19, 11, 3, 60, 52, 44, 36,
    63, 55, 47, 39, 31, 23, 15, 7, 62, 54, 46, 38, 30, 22, 14, 6, 61, 53, 45, 37, 29, 21, 13, 5, 28, 20, 12, 4};
constexpr std::array<uint8_t, 48> kKeyPermutation2{14, 17, 11, 24, 1,  5,  3,  28, 15, 6,  21, 10, 23, 19, 12, 4,
                                                   26, 8,  16, 7,  27, 20, 13, 2,  41, 52, 31, 37, 47, 55, 30, 40,
                                                   51, 45, 33, 48, 44, 49, 39, 56, 34, 53, 46, 42, 50, 36, 29, 32};

// Number of bits by which both halves of the key rotate before each round.
constexpr std::array<uint8_t, 16> kKeyRotations{1, 1, 2, 2, 2, 2, 2, 2, 1, 2, 2, 2, 2, 2, 2, 1};

// The eight boxes of 4 rows and 16 columns. Each box replaces one group of bits, see roundFunction().
constexpr uint8_t kSubstitutionBoxes[8][4][16] = {{{14, 4, 13, 1, 2, 15, 11, 8, 3, 10, 6, 12, 5, 9, 0, 7},
                                                   {0, 15, 7, 4, 14, 2, 13, 1, 10, 6, 12, 11, 9, 5, 3, 8},
                                                   {4, 1, 14, 8, 13, 6, 2, 11, 15, 12, 9, 7, 3, 10, 5, 0},
                                                   {15, 12, 8, 2, 4, 9, 1, 7, 5, 11, 3, 14, 10, 0, 6, 13}},
                                                  {{15, 1, 8, 14, 6, 11, 3, 4, 9, 7, 2, 13, 12, 0, 5, 10},
                                                   {3, 13, 4, 7, 15, 2, 8, 14, 12, 0, 1, 10, 6, 9, 11, 5},
                                                   {0, 14, 7, 11, 10, 4, 13, 1, 5, 8, 12, 6, 9, 3, 2, 15},
                                                   {13, 8, 10, 1, 3, 15, 4, 2, 11, 6, 7, 12, 0, 5, 14, 9}},
                                                  {{10, 0, 9, 14, 6, 3, 15, 5, 1, 13, 12, 7, 11, 4, 2, 8},
                                                   {13, 7, 0, 9, 3, 4, 6, 10, 2, 8, 5, 14, 12, 11, 15, 1},
                                                   {13, 6, 4, 9, 8, 15, 3, 0, 11, 1, 2, 12, 5, 10, 14, 7},
                                                   {1, 10, 13, 0, 6, 9, 8, 7, 4, 15, 14, 3, 11, 5, 2, 12}},
                                                  {{7, 13, 14, 3, 0, 6, 9, 10, 1, 2, 8, 5, 11, 12, 4, 15},
                                                   {13, 8, 11, 5, 6, 15, 0, 3, 4, 7, 2, 12, 1, 10, 14, 9},
                                                   {10, 6, 9, 0, 12, 11, 7, 13, 15, 1, 3, 14, 5, 2, 8, 4},
                                                   {3, 15, 0, 6, 10, 1, 13, 8, 9, 4, 5, 11, 12, 7, 2, 14}},
                                                  {{2, 12, 4, 1, 7, 10, 11, 6, 8, 5, 3, 15, 13, 0, 14, 9},
                                                   {14, 11, 2, 12, 4, 7, 13, 1, 5, 0, 15, 10, 3, 9, 8, 6},
                                                   {4, 2, 1, 11, 10, 13, 7, 8, 15, 9, 12, 5, 6, 3, 0, 14},
                                                   {11, 8, 12, 7, 1, 14, 2, 13, 6, 15, 0, 9, 10, 4, 5, 3}},
                                                  {{12, 1, 10, 15, 9, 2, 6, 8, 0, 13, 3, 4, 14, 7, 5, 11},
                                                   {10, 15, 4, 2, 7, 12, 9, 5, 6, 1, 13, 14, 0, 11, 3, 8},
                                                   {9, 14, 15, 5, 2, 8, 12, 3, 7, 0, 4, 10, 1, 13, 11, 6},
                                                   {4, 3, 2, 12, 9, 5, 15, 10, 11, 14, 1, 7, 6, 0, 8, 13}},
                                                  {{4, 11, 2, 14, 15, 0, 8, 13, 3, 12, 9, 7, 5, 10, 6, 1},
                                                   {13, 0, 11, 7, 4, 9, 1, 10, 14, 3, 5, 12, 2, 15, 8, 6},
                                                   {1, 4, 11, 13, 12, 3, 7, 14, 10, 15, 6, 8, 0, 5, 9, 2},
                                                   {6, 11, 13, 8, 1, 4, 10, 7, 9, 5, 0, 15, 14, 2, 3, 12}},
                                                  {{13, 2, 8, 4, 6, 15, 11, 1, 10, 9, 3, 14, 5, 0, 12, 7},
                                                   {1, 15, 13, 8, 10, 3, 7, 4, 12, 5, 6, 11, 0, 14, 9, 2},
                                                   {7, 11, 4, 1, 9, 12, 14, 2, 0, 6, 10, 13, 15, 3, 5, 8},
                                                   {2, 1, 14, 7, 4, 10, 8, 13, 15, 12, 9, 0, 3, 5, 6, 11}}};

// --- The cipher ---

// Returns the bits of a value in the order of the table. `width` is the number of bits that the value has.
template <size_t N>
uint64_t permute(uint64_t value, int width, const std::array<uint8_t, N>& table) {
  uint64_t result = 0;
  for (const int bitNumber : table) {
    const uint64_t bit = (value >> (width - bitNumber)) & 1;
    result = (result << 1) | bit;
  }
  return result;
}

// Returns the table that restores the original order of the bits after a permutation with `table`.
constexpr std::array<uint8_t, 64> inverse(const std::array<uint8_t, 64>& table) {
  std::array<uint8_t, 64> result{};
  for (size_t i = 0; i < table.size(); ++i) {
    result[table[i] - 1] = static_cast<uint8_t>(i + 1);
  }
  return result;
}

uint64_t loadBigEndian(std::string_view bytes) {
  uint64_t value = 0;
  for (const char byte : bytes) {
    value = value << 8 | static_cast<uint8_t>(byte);
  }
  return value;
}

std::string storeBigEndian(uint64_t value) {
  std::string bytes(kBlockSize, '\0');
  for (size_t i = kBlockSize; i > 0; --i) {
    bytes[i - 1] = static_cast<char>(value);
    value >>= 8;
  }
  return bytes;
}

// Rotates one half of the key to the left.
uint32_t rotateHalfKey(uint32_t half, int bits) {
  return ((half << bits) | (half >> (kHalfKeyBits - bits))) & kHalfKeyMask;
}

// Returns the keys of all rounds, which are different selections of the key's bits.
std::array<uint64_t, kRounds> roundKeys(uint64_t key) {
  const uint64_t permutedKey = permute(key, 64, kKeyPermutation1);
  uint32_t left = static_cast<uint32_t>(permutedKey >> kHalfKeyBits);
  uint32_t right = static_cast<uint32_t>(permutedKey & kHalfKeyMask);

  std::array<uint64_t, kRounds> keys{};
  for (size_t round = 0; round < kRounds; ++round) {
    left = rotateHalfKey(left, kKeyRotations[round]);
    right = rotateHalfKey(right, kKeyRotations[round]);
    keys[round] = permute(uint64_t{left} << kHalfKeyBits | right, 2 * kHalfKeyBits, kKeyPermutation2);
  }
  return keys;
}

// In each round, one half of the block is XORed with the result of this function. `half` is the other half.
uint32_t roundFunction(uint32_t half, uint64_t roundKey) {
  const uint64_t mixed = permute(half, 32, kExpansion) ^ roundKey;

  // Replaces each group of 6 bits by 4 bits from its substitution box. The first and the last bit of the group are the
  // row in the box, and the four bits between them the column.
  constexpr int kBoxes = 8, kGroupBits = 6;
  uint32_t substituted = 0;
  for (int box = 0; box < kBoxes; ++box) {
    const int bitsAfterGroup = kGroupBits * (kBoxes - 1 - box);
    const unsigned group = (mixed >> bitsAfterGroup) & 0b111111;
    const unsigned firstBit = group >> 5;
    const unsigned lastBit = group & 1;
    const unsigned row = 2 * firstBit + lastBit;
    const unsigned column = (group >> 1) & 0b1111;
    substituted = (substituted << 4) | kSubstitutionBoxes[box][row][column];
  }
  return static_cast<uint32_t>(permute(substituted, 32, kRoundPermutation));
}

// Encrypts a block with the keys of all rounds. If these keys are in reverse order, decrypts the block.
uint64_t transformBlock(uint64_t block, const std::array<uint64_t, kRounds>& keys) {
  static constexpr auto kFinalPermutation = inverse(kInitialPermutation);

  const uint64_t permutedBlock = permute(block, 64, kInitialPermutation);
  uint32_t left = static_cast<uint32_t>(permutedBlock >> 32);
  uint32_t right = static_cast<uint32_t>(permutedBlock);
  for (const uint64_t key : keys) {
    left ^= roundFunction(right, key);
    std::swap(left, right);
  }

  // The loop has swapped the halves after each round. The standard doesn't swap them after the last one, so they are
  // swapped back here.
  const uint64_t result = (uint64_t{right} << 32) | left;
  return permute(result, 64, kFinalPermutation);
}

}  // namespace

std::string des(std::string_view blocks, std::string_view key, DesMode mode) {
  std::array<uint64_t, kRounds> keys = roundKeys(loadBigEndian(key));
  if (mode == DesMode::Decrypt) std::ranges::reverse(keys);

  std::string result;
  for (size_t offset = 0; offset < blocks.size(); offset += kBlockSize) {
    const uint64_t block = loadBigEndian(blocks.substr(offset, kBlockSize));
    result += storeBigEndian(transformBlock(block, keys));
  }
  return result;
}

}  // namespace peer
