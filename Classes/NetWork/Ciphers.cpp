#include "Classes/NetWork/Ciphers.h"

#include <algorithm>
#include <array>
#include <cstring>

#include "engine/Device.h"

namespace Halvorn::Net {
namespace {

// Keys that generateXORKey has generated.
constexpr int kXorKeyCount = 256;
char xorKeys[kXorKeyCount][NP_XORKeyLen];

// The swap cipher reorders the bytes within each group of four.
constexpr size_t kGroupSize = 4;

// For each byte of a reordered group, its index in the original group.
using GroupOrder = std::array<uint8_t, kGroupSize>;

void reorderGroups(uint8_t* buffer, size_t length, const GroupOrder& order) {
  for (size_t start = 0; start + kGroupSize <= length; start += kGroupSize) {
    uint8_t original[kGroupSize];
    std::memcpy(original, buffer + start, kGroupSize);
    for (size_t i = 0; i < kGroupSize; ++i) {
      buffer[start + i] = original[order[i]];
    }
  }
}

}  // namespace

void XORCrypt(uint8_t* buffer, size_t length, const uint8_t* key) {
  // The buffer could overlap the caller's key, so the compiler would read that key again after each written byte. A
  // local copy avoids this.
  uint8_t localKey[NP_XORKeyLen];
  std::memcpy(localKey, key, sizeof localKey);

  // If the length isn't a multiple of four, the key begins anew for the last one to three bytes.
  const size_t tailStart = length - length % 4;
  size_t i = 0;

  // The compiler turns the inner loop into vector instructions. This makes it much faster than the loop after it.
  for (; i + NP_XORKeyLen <= tailStart; i += NP_XORKeyLen) {
    for (size_t j = 0; j < NP_XORKeyLen; ++j) {
      buffer[i + j] ^= localKey[j];
    }
  }
  for (; i < tailStart; ++i) {
    buffer[i] ^= localKey[i % NP_XORKeyLen];
  }
  for (; i < length; ++i) {
    buffer[i] ^= localKey[i - tailStart];
  }
}

void generateXORKey() {
  constexpr std::string_view kCharacters = "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789";
  constexpr int kLastCharacter = static_cast<int>(kCharacters.size()) - 1;
  for (auto& key : xorKeys) {
    for (char& character : key) {
      character = kCharacters[engine::randomInt(0, kLastCharacter)];
    }
  }
}

std::string_view randXORKey() {
  const int index = engine::randomInt(0, kXorKeyCount - 1);
  return {xorKeys[index], NP_XORKeyLen};
}

std::string randSWAPKey() {
  // Four digits have 24 permutations. So after 1 to 23 steps, the key is any of them except "1234".
  std::string key = "1234";
  const int steps = engine::randomInt(1, 23);
  for (int i = 0; i < steps; ++i) {
    std::next_permutation(key.begin(), key.end());
  }
  return key;
}

bool CheckSwapKey(std::string_view text, uint8_t* digits, size_t length) {
  const bool hasOnlyValidDigits = text.find_first_not_of("1234") == text.npos;
  if (text.size() != length || !hasOnlyValidDigits) return false;
  for (size_t i = 0; i < length; ++i) {
    digits[i] = static_cast<uint8_t>(text[i] - '0');
  }
  return true;
}

bool SWAPCrypt(uint8_t* buffer, size_t length, std::string_view swapKey) {
  uint8_t digits[kGroupSize];
  if (!CheckSwapKey(swapKey, digits, kGroupSize)) return false;

  // Each digit is the original position of a byte, counted from 1.
  GroupOrder order{};
  for (size_t i = 0; i < kGroupSize; ++i) {
    order[i] = static_cast<uint8_t>(digits[i] - 1);
  }
  reorderGroups(buffer, length, order);
  return true;
}

bool SWAPDecrypt(uint8_t* buffer, size_t length, std::string_view swapKey) {
  uint8_t digits[kGroupSize];
  if (!CheckSwapKey(swapKey, digits, kGroupSize)) return false;

  // Reverses the order of SWAPCrypt. If a digit occurs twice in the key, another one is missing. The byte at the
  // missing position then stays as it is.
  GroupOrder order = {0, 1, 2, 3};
  for (size_t i = 0; i < kGroupSize; ++i) {
    const size_t originalIndex = digits[i] - 1;
    order[originalIndex] = static_cast<uint8_t>(i);
  }
  reorderGroups(buffer, length, order);
  return true;
}

}  // namespace Halvorn::Net
