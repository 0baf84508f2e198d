#include "vmlib/Xxtea.h"

#include <algorithm>
#include <array>
#include <vector>

namespace VM {
namespace {

constexpr uint32_t delta = 0x9e3779b9;

using Words = std::vector<uint32_t>;
using Key = std::array<uint32_t, 4>;

template <class Byte, class Target>
void loadWords(std::span<const Byte> bytes, Target& words) {
  for (size_t i = 0; i < bytes.size(); ++i) {
    words[i / 4] |= static_cast<uint32_t>(static_cast<uint8_t>(bytes[i])) << (i % 4 * 8);
  }
}

engine::Bytes storeWords(const Words& words, size_t length) {
  engine::Bytes bytes(length);
  for (size_t i = 0; i < length; ++i) {
    bytes[i] = static_cast<uint8_t>(words[i / 4] >> (i % 4 * 8));
  }
  return bytes;
}

Key keyWords(std::string_view key) {
  Key words{};
  loadWords(std::span(key.substr(0, 16)), words);
  return words;
}

uint32_t rounds(const Words& words) { return static_cast<uint32_t>(6 + 52 / words.size()); }

uint32_t mix(uint32_t before, uint32_t after, uint32_t sum, size_t position, const Key& key) {
  return (((before >> 5) ^ (after << 2)) + ((after >> 3) ^ (before << 4))) ^
         ((sum ^ after) + (key[(position & 3) ^ ((sum >> 2) & 3)] ^ before));
}

}  // namespace

engine::Bytes xxtea_encrypt(std::span<const uint8_t> plain, std::string_view key) {
  Words words((plain.size() + 3) / 4 + 1);
  loadWords(plain, words);
  words.back() = static_cast<uint32_t>(plain.size());
  if (words.size() > 1) {
    const Key keys = keyWords(key);
    const size_t last = words.size() - 1;
    uint32_t before = words[last];
    for (uint32_t round = 1; round <= rounds(words); ++round) {
      const uint32_t sum = round * delta;
      for (size_t i = 0; i <= last; ++i) {
        before = words[i] += mix(before, words[i == last ? 0 : i + 1], sum, i, keys);
      }
    }
  }
  return storeWords(words, words.size() * 4);
}

std::optional<engine::Bytes> xxtea_decrypt(std::span<const uint8_t> data, std::string_view key) {
  Words words((data.size() + 3) / 4);
  if (words.size() < 2) return std::nullopt;
  loadWords(data, words);
  const Key keys = keyWords(key);
  const size_t last = words.size() - 1;
  uint32_t after = words[0];
  for (uint32_t round = rounds(words); round > 0; --round) {
    const uint32_t sum = round * delta;
    for (size_t i = last; i > 0; --i) {
      after = words[i] -= mix(words[i - 1], after, sum, i, keys);
    }
    after = words[0] -= mix(words[last], after, sum, 0, keys);
  }
  const size_t length = words.back();
  if (length > last * 4 || length + 3 < last * 4) return std::nullopt;
  return storeWords(words, length);
}

}  // namespace VM
