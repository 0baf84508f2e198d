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

// Decodes the contents of a file if it is protected, else returns them unchanged. Returns null if a protected file
// can't be decoded.
std::optional<engine::Bytes> getDecryptData(engine::Bytes data);

// Decodes a scrambled file in place. `buffer` contains the bytes after the mark. If they aren't scrambled yet, the same
// function scrambles them.
void getDecryptData1(std::span<uint8_t> buffer, std::string_view key);

// Decodes an encrypted file. `buffer` contains the bytes after the mark. Returns null if they can't be decoded.
std::optional<engine::Bytes> getDecryptData2(std::span<const uint8_t> buffer, std::string_view key);

}  // namespace VM::Util
