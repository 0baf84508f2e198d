#pragma once

#include <string>
#include <string_view>

namespace peer {

enum class DesMode { Encrypt, Decrypt };

// Single DES over independent blocks of 8 bytes. The key has 8 bytes; the lowest bit of each does not count.
std::string des(std::string_view blocks, std::string_view key, DesMode mode);

}  // namespace peer
