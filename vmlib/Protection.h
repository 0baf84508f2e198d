#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>

#include "engine/Files.h"

// Resource files may be stored in one of two protected forms, told apart by the nine characters they begin with:
//   {vm#ef01}  the file's bytes, scrambled with a key of six digits
//   {vm#ef02}  the file as a zlib stream, encrypted by XXTEA with a key of 16 bytes
namespace VM::Util {

// Without its key a protected file reads as missing. May be called at any time.
void setProtectionKeys(const std::string& scrambler, const std::string& cipher);

// Restores the bytes of a protected file and passes all others on; none when they cannot be restored.
std::optional<engine::Bytes> getDecryptData(engine::Bytes data);

// What follows the mark, for each form. The first is its own inverse.
void getDecryptData1(std::span<uint8_t> buffer, std::string_view key);
std::optional<engine::Bytes> getDecryptData2(std::span<const uint8_t> buffer, std::string_view key);

}  // namespace VM::Util
