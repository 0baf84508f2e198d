#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string_view>

#include "engine/Files.h"

namespace VM {

// The published cipher XXTEA over little-endian words, the last of which holds the length of the plain bytes. The first
// 16 bytes of the key count; a shorter one is filled up with zeros.
engine::Bytes xxtea_encrypt(std::span<const uint8_t> plain, std::string_view key);

// None when the length does not fit, as after a wrong key.
std::optional<engine::Bytes> xxtea_decrypt(std::span<const uint8_t> data, std::string_view key);

}  // namespace VM
