#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>

#include "engine/Files.h"

// Decodes protected resource files. The first nine characters of a protected file are a mark. It says how the rest of
// the file is encoded:
//   {vm#ef01}  scrambled with a key of six digits
//   {vm#ef02}  compressed by zlib, and then encrypted by XXTEA with a key of 16 bytes
namespace VM::Util {

// Sets the keys for the two kinds of protected files. A file whose key isn't set can't be read. Any thread may call
// this function.
void setProtectionKeys(const std::string& scramblerKey, const std::string& cipherKey);

// Returns the decoded contents of a protected file, or null if they can't be decoded. Returns the contents of any other
// file unchanged.
std::optional<engine::Bytes> getDecryptData(engine::Bytes data);

// Decodes a scrambled file in place. `buffer` contains the bytes after the mark. A second call scrambles them again.
void getDecryptData1(std::span<uint8_t> buffer, std::string_view key);

// Decodes an encrypted file. `buffer` contains the bytes after the mark. Returns null if they can't be decoded.
std::optional<engine::Bytes> getDecryptData2(std::span<const uint8_t> buffer, std::string_view key);

}  // namespace VM::Util
