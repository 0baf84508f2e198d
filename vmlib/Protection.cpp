#include "vmlib/Protection.h"

#include <algorithm>
#include <utility>

#include "engine/Log.h"
#include "vmlib/Shared.h"
#include "vmlib/Util.h"
#include "vmlib/Xxtea.h"
#include "vmlib/ZipUtils.h"

namespace VM::Util {
namespace {

constexpr size_t kMarkLength = 9;
constexpr std::string_view kScrambledMark = "{vm#ef01}";
constexpr std::string_view kEncryptedMark = "{vm#ef02}";
static_assert(kScrambledMark.size() == kMarkLength && kEncryptedMark.size() == kMarkLength);

constexpr size_t kScramblerKeyLength = 6;

struct ProtectionKeys {
  std::string scrambler;
  std::string cipher;
};
Shared<ProtectionKeys> protectionKeys;

// Returns the value of a digit, or 0 for any other character.
size_t digitValue(char c) {
  const bool isDigit = c >= '0' && c <= '9';
  return isDigit ? static_cast<size_t>(c - '0') : 0;
}

std::optional<engine::Bytes> decodeScrambledFile(engine::Bytes data) {
  const std::string key = protectionKeys.get().scrambler;
  if (key.size() != kScramblerKeyLength) {
    engine::log("A scrambled file cannot be read: its key has to have %zu digits", kScramblerKeyLength);
    return std::nullopt;
  }
  data.erase(data.begin(), data.begin() + kMarkLength);
  getDecryptData1(data, key);
  return data;
}

std::optional<engine::Bytes> decodeEncryptedFile(const engine::Bytes& data) {
  const std::string key = protectionKeys.get().cipher;
  if (key.empty()) {
    engine::log("An encrypted file cannot be read: its key is not set");
    return std::nullopt;
  }
  return getDecryptData2(std::span(data).subspan(kMarkLength), key);
}

}  // namespace

void setProtectionKeys(const std::string& scramblerKey, const std::string& cipherKey) {
  protectionKeys.set({scramblerKey, cipherKey});
}

std::optional<engine::Bytes> getDecryptData(engine::Bytes data) {
  const std::string_view mark(reinterpret_cast<const char*>(data.data()), std::min(data.size(), kMarkLength));
  if (mark == kScrambledMark) return decodeScrambledFile(std::move(data));
  if (mark == kEncryptedMark) return decodeEncryptedFile(data);
  return data;
}

void getDecryptData1(std::span<uint8_t> buffer, std::string_view key) {
  // Each digit of the key changes one byte. Its distance from the byte that the previous digit has changed is the
  // product of the digit and the key's last digit. The first digit counts from the beginning of the buffer.
  const size_t lastDigit = digitValue(key.back());
  size_t position = 0;
  for (const char digit : key) {
    position += lastDigit * digitValue(digit);
    if (position >= buffer.size()) break;
    buffer[position] ^= static_cast<uint8_t>(digit);
  }

  // In addition, the fourth digit changes all bytes.
  const char fourthDigit = key[3];
  xorBytes(buffer, static_cast<uint8_t>(fourthDigit));
}

std::optional<engine::Bytes> getDecryptData2(std::span<const uint8_t> buffer, std::string_view key) {
  constexpr size_t kLargestFile = 10 << 20;
  constexpr size_t kUsualCompression = 4;  // decompressed size / compressed size

  // Switches the debug log on, so that it shows why a file can't be decoded.
  enableLog(true);
  log("getDecryptData2  1  %d", static_cast<int>(buffer.size()));

  const std::optional<engine::Bytes> packed = xxtea_decrypt(buffer, key);
  log("getDecryptData2  2  %d", packed ? static_cast<int>(packed->size()) : 0);
  if (!packed) return std::nullopt;

  auto plain = ZipUtils::inflateMemoryWithHint(*packed, packed->size() * kUsualCompression, kLargestFile);
  log("getDecryptData2  3  %d", plain ? static_cast<int>(plain->size()) : 0);
  return plain;
}

}  // namespace VM::Util
