#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string_view>

#include "engine/Files.h"

namespace VM {

// Encrypts bytes with the published cipher XXTEA. The key has 16 bytes. A longer key is cut, and a shorter one is
// padded with zeros.
//
// The cipher works on little-endian words of four bytes. So the bytes are padded with zeros to whole words. One more
// word contains the number of bytes without the padding.
engine::Bytes xxtea_encrypt(std::span<const uint8_t> plain, std::string_view key);

// Decrypts the result of xxtea_encrypt. Returns null if the word with the number of bytes can't be right. This happens,
// for example, if the key is wrong.
std::optional<engine::Bytes> xxtea_decrypt(std::span<const uint8_t> data, std::string_view key);

}  // namespace VM
