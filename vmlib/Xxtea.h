#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string_view>

#include "engine/Files.h"

namespace VM {

// Encrypts bytes with the published cipher XXTEA. The key has 16 bytes. A longer key is cut, and a shorter one is
// filled up with zeros.
//
// The cipher works on little-endian words of four bytes. The bytes are filled up with zeros to whole words, and then
// one more word contains their number.
engine::Bytes xxtea_encrypt(std::span<const uint8_t> plain, std::string_view key);

// Decrypts bytes from xxtea_encrypt. Returns null if they contain no plausible length, as after a wrong key.
std::optional<engine::Bytes> xxtea_decrypt(std::span<const uint8_t> data, std::string_view key);

}  // namespace VM
