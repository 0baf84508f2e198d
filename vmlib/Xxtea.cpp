#include "vmlib/Xxtea.h"

#include <algorithm>
#include <array>
#include <vector>

namespace VM {
namespace {

// A constant of the published algorithm.
constexpr uint32_t kDelta = 0x9e3779b9;

constexpr size_t kKeyLength = 16;
constexpr size_t kWordSize = 4;

using Words = std::vector<uint32_t>;
using Key = std::array<uint32_t, kKeyLength / kWordSize>;

// --- Conversion between bytes and words ---

// Combines each four bytes into a word. All elements of `words` must be 0 before.
template <class Byte, class Target>
void loadWords(std::span<const Byte> bytes, Target& words) {
  for (size_t i = 0; i < bytes.size(); ++i) {
    const uint32_t byte = static_cast<uint8_t>(bytes[i]);
    words[i / kWordSize] |= byte << (8 * (i % kWordSize));
  }
}

// Returns the first `length` bytes of the words.
engine::Bytes storeWords(const Words& words, size_t length) {
  engine::Bytes bytes(length);
  for (size_t i = 0; i < length; ++i) {
    bytes[i] = static_cast<uint8_t>(words[i / kWordSize] >> (8 * (i % kWordSize)));
  }
  return bytes;
}

Key keyFrom(std::string_view text) {
  Key key{};
  loadWords(std::span(text.substr(0, kKeyLength)), key);
  return key;
}

// --- The cipher ---

// Returns the number of rounds, as the published algorithm defines it.
uint32_t roundCount(const Words& words) { return static_cast<uint32_t>(6 + 52 / words.size()); }

// Returns the number that encryption adds to a word, and that decryption subtracts from it. The published algorithm
// defines the formula. `previous` and `next` are the words beside it. The last word counts as the one before the first.
uint32_t mix(uint32_t previous, uint32_t next, uint32_t sum, size_t index, const Key& key) {
  const uint32_t keyWord = key[(index & 3) ^ ((sum >> 2) & 3)];
  return (((previous >> 5) ^ (next << 2)) + ((next >> 3) ^ (previous << 4))) ^ ((sum ^ next) + (keyWord ^ previous));
}

void encryptWords(Words& words, const Key& key) {
  const size_t last = words.size() - 1;
  const uint32_t rounds = roundCount(words);
  uint32_t previous = words[last];
  for (uint32_t round = 1; round <= rounds; ++round) {
    const uint32_t sum = round * kDelta;
    for (size_t i = 0; i <= last; ++i) {
      const uint32_t next = words[i == last ? 0 : i + 1];
      words[i] += mix(previous, next, sum, i, key);
      previous = words[i];
    }
  }
}

void decryptWords(Words& words, const Key& key) {
  const size_t last = words.size() - 1;
  uint32_t next = words[0];
  for (uint32_t round = roundCount(words); round > 0; --round) {
    const uint32_t sum = round * kDelta;
    for (size_t i = last; i > 0; --i) {
      words[i] -= mix(words[i - 1], next, sum, i, key);
      next = words[i];
    }
    words[0] -= mix(words[last], next, sum, 0, key);
    next = words[0];
  }
}

size_t wordsFor(size_t byteCount) { return (byteCount + kWordSize - 1) / kWordSize; }

}  // namespace

engine::Bytes xxtea_encrypt(std::span<const uint8_t> plain, std::string_view key) {
  Words words(wordsFor(plain.size()) + 1);
  loadWords(plain, words);
  words.back() = static_cast<uint32_t>(plain.size());

  // The cipher needs at least two words. If there are no bytes, the only word is their number, which isn't encrypted.
  if (words.size() >= 2) encryptWords(words, keyFrom(key));
  return storeWords(words, words.size() * kWordSize);
}

std::optional<engine::Bytes> xxtea_decrypt(std::span<const uint8_t> data, std::string_view key) {
  Words words(wordsFor(data.size()));
  if (words.size() < 2) return std::nullopt;  // too few for the cipher
  loadWords(data, words);
  decryptWords(words, keyFrom(key));

  const size_t length = words.back();
  const bool isLengthPlausible = wordsFor(length) == words.size() - 1;
  if (!isLengthPlausible) return std::nullopt;
  return storeWords(words, length);
}

}  // namespace VM
