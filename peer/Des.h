#pragma once

#include <string>
#include <string_view>

namespace peer {

enum class DesMode { Encrypt, Decrypt };

// Encrypts or decrypts blocks of 8 bytes with single DES in ECB mode, which handles each block independently of the
// others. The key has 8 bytes, too. The lowest bit of each key byte is a parity bit, which is ignored.
std::string des(std::string_view blocks, std::string_view key, DesMode mode);

}  // namespace peer
