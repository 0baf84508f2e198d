#include "vmlib/Protection.h"

#include <algorithm>

#include "engine/Log.h"
#include "vmlib/Shared.h"
#include "vmlib/Util.h"
#include "vmlib/Xxtea.h"
#include "vmlib/ZipUtils.h"

namespace VM::Util {
namespace {

constexpr std::string_view scrambled = "{vm#ef01}";
constexpr std::string_view encrypted = "{vm#ef02}";
constexpr size_t scramblerKeyLength = 6;
constexpr size_t largestFile = 10 << 20;

struct Keys {
  std::string scrambler, cipher;
};
Shared<Keys> keys;

size_t digit(char c) { return c >= '0' && c <= '9' ? static_cast<size_t>(c - '0') : 0; }

}  // namespace

void setProtectionKeys(const std::string& scrambler, const std::string& cipher) { keys.set({scrambler, cipher}); }

std::optional<engine::Bytes> getDecryptData(engine::Bytes data) {
  const std::string_view mark(reinterpret_cast<const char*>(data.data()), std::min(data.size(), scrambled.size()));
  if (mark == scrambled) {
    const std::string key = keys.get().scrambler;
    if (key.size() != scramblerKeyLength) {
      engine::log("A scrambled file cannot be read: its key has to have %zu digits", scramblerKeyLength);
      return std::nullopt;
    }
    data.erase(data.begin(), data.begin() + scrambled.size());
    getDecryptData1(data, key);
    return data;
  }
  if (mark == encrypted) {
    const std::string key = keys.get().cipher;
    if (key.empty()) {
      engine::log("An encrypted file cannot be read: its key is not set");
      return std::nullopt;
    }
    return getDecryptData2(std::span(data).subspan(encrypted.size()), key);
  }
  return data;
}

void getDecryptData1(std::span<uint8_t> buffer, std::string_view key) {
  const size_t step = digit(key.back());
  size_t position = 0;
  for (const char c : key) {
    position += step * digit(c);
    if (position >= buffer.size()) break;
    buffer[position] ^= static_cast<uint8_t>(c);
  }
  xorBytes(buffer, static_cast<uint8_t>(key[3]));
}

std::optional<engine::Bytes> getDecryptData2(std::span<const uint8_t> buffer, std::string_view key) {
  enableLog(true);  // a protected file that does not open must leave its trace
  log("getDecryptData2  1  %d", static_cast<int>(buffer.size()));
  const std::optional<engine::Bytes> packed = xxtea_decrypt(buffer, key);
  log("getDecryptData2  2  %d", packed ? static_cast<int>(packed->size()) : 0);
  if (!packed) return std::nullopt;
  auto plain = ZipUtils::inflateMemoryWithHint(*packed, packed->size() * 4, largestFile);
  log("getDecryptData2  3  %d", plain ? static_cast<int>(plain->size()) : 0);
  return plain;
}

}  // namespace VM::Util
