#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

// Two simple ciphers. The server's key block has a key for each of them, but frames are only encrypted with the XOR
// cipher. The client uses neither the swap cipher nor the functions that generate keys.
namespace Halvorn::Net {

// --- The XOR cipher ---

inline constexpr size_t NP_XORKeyLen = 16;  // bytes

// XORs the buffer with the key, which repeats every 16 bytes. If `length` isn't a multiple of four, the last one to
// three bytes are XORed with the first bytes of the key. A second call restores the buffer.
void XORCrypt(uint8_t* buffer, size_t length, const uint8_t* key);
inline void XORDecrypt(uint8_t* buffer, size_t length, const uint8_t* key) { XORCrypt(buffer, length, key); }

// Generates 256 random keys of letters and digits.
void generateXORKey();
// Returns one of the generated keys at random.
std::string_view randXORKey();

// --- The swap cipher ---

// Returns the digits 1 to 4 in a random order, but never as "1234", because this key would change nothing.
std::string randSWAPKey();

// Returns whether the text has exactly `length` characters, all of them digits from 1 to 4. If so, stores the values of
// the digits. A digit may occur several times.
bool CheckSwapKey(std::string_view text, uint8_t* digits, size_t length);

// SWAPCrypt reorders the bytes in each group of four, and SWAPDecrypt restores their order. An incomplete group at the
// end isn't changed. Both functions return false, and change nothing, if CheckSwapKey rejects the key.
bool SWAPCrypt(uint8_t* buffer, size_t length, std::string_view swapKey);
bool SWAPDecrypt(uint8_t* buffer, size_t length, std::string_view swapKey);

}  // namespace Halvorn::Net
