#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

namespace Halvorn::Net {

// --- DES, for the key block of the handshake

// The sixteen round keys of eight key bytes. The lowest bit of each byte, its parity, plays no part.
using DesKeys = std::array<uint64_t, 16>;
DesKeys des_setkey(const uint8_t* key);
void des_crypt(const DesKeys& keys, uint8_t* block, bool decrypt);

// Makes the parity of every key byte odd.
void des_setparity(uint8_t* key);

// Transforms a buffer in place, in whole blocks of eight bytes: its length counts up to the next multiple. Mode bit 0
// decrypts. Mode bit 1 asks for a device that does the work; there is none, so the result is 0 instead of 1.
enum : unsigned { DES_ENCRYPT = 0, DES_DECRYPT = 1, DES_HW = 2 };
int ecb_crypt(const uint8_t* key, uint8_t* buffer, size_t length, unsigned mode);
// Each block is chained to the one before it; the vector starts the chain and is left ready to go on with it.
int cbc_crypt(const uint8_t* key, uint8_t* buffer, size_t length, unsigned mode, uint8_t* ivec);

// --- XOR, for frames

// The whole words of the buffer meet the 16 key bytes in turn, the up to three bytes behind them the key's first.
void XORCrypt(uint8_t* buffer, size_t length, const uint8_t* key);
inline void XORDecrypt(uint8_t* buffer, size_t length, const uint8_t* key) { XORCrypt(buffer, length, key); }

// --- Key functions that the handshake provides for and frames do without

inline constexpr size_t NP_XORKeyLen = 16;

void generateXORKey();          // draws 256 keys of letters and digits
std::string_view randXORKey();  // one of them
std::string randSWAPKey();      // an order of the digits 1 to 4 that moves something

// Whether the text has just so many characters, each a digit from 1 to 4; their values are stored.
bool CheckSwapKey(std::string_view text, uint8_t* digits, size_t length);
// Reorders the bytes of every whole group of four. False, and nothing done, for an unusable key.
bool SWAPCrypt(uint8_t* buffer, size_t length, std::string_view swapKey);
bool SWAPDecrypt(uint8_t* buffer, size_t length, std::string_view swapKey);

}  // namespace Halvorn::Net
