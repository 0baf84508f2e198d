#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

// The simple ciphers that scramble frames, and their keys. The client gets its keys from the server, in the key block.
// The functions that draw keys are for servers.
namespace Halvorn::Net {

// --- The XOR cipher, which scrambles all frames ---

inline constexpr size_t NP_XORKeyLen = 16;

// Combines the buffer with the 16 bytes of the key, which repeat. The last one to three bytes, if the length isn't a
// multiple of four, are combined with the first bytes of the key instead. A second call restores the buffer.
void XORCrypt(uint8_t* buffer, size_t length, const uint8_t* key);
inline void XORDecrypt(uint8_t* buffer, size_t length, const uint8_t* key) { XORCrypt(buffer, length, key); }

// Draws 256 random keys of letters and digits, of which randXORKey returns a random one.
void generateXORKey();
std::string_view randXORKey();

// --- The swap cipher, which frames don't use, although the key block has a key for it ---

// Returns a random order of the digits 1 to 4, but never "1234", which would change nothing.
std::string randSWAPKey();

// Returns whether the text has exactly `length` characters, all of them digits from 1 to 4. Stores their values.
bool CheckSwapKey(std::string_view text, uint8_t* digits, size_t length);

// Reorders the bytes in each group of four, or restores their order. An incomplete group at the end stays as it is.
// Returns false, and changes nothing, if the key isn't valid.
bool SWAPCrypt(uint8_t* buffer, size_t length, std::string_view swapKey);
bool SWAPDecrypt(uint8_t* buffer, size_t length, std::string_view swapKey);

}  // namespace Halvorn::Net
