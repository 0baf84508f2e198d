#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>

#include "engine/Files.h"

// Decodes protected resource files. Such a file begins with a mark of nine characters, which tells how the rest of the
// file is encoded:
//   {vm#ef01}  scrambled with a key of six digits
//   {vm#ef02}  compressed by zlib, and then encrypted by XXTEA with a key of 16 bytes
namespace VM::Util {

// Sets the keys for the two kinds of protected files. Any thread may call this. Without its key, a protected file can't
// be read.
void setProtectionKeys(const std::string& scramblerKey, const std::string& cipherKey);

// Decodes the contents of a protected file. Returns those of any other file unchanged, and null if a protected file
// can't be decoded.
std::optional<engine::Bytes> getDecryptData(engine::Bytes data);

// These two functions decode the bytes after the mark. The first one is for scrambled files. It works in place, and
// also scrambles a plain file. The second one is for encrypted files, and returns null if the bytes can't be decoded.
void getDecryptData1(std::span<uint8_t> buffer, std::string_view key);
std::optional<engine::Bytes> getDecryptData2(std::span<const uint8_t> buffer, std::string_view key);

}  // namespace VM::Util
