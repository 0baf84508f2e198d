#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

// The cipher DES. The server encrypts the key block with it, which begins every connection.
namespace Halvorn::Net {

// --- Whole buffers ---

// Bits of the mode. DES_HW asks for a hardware device to do the work. There is none, so this bit changes only the
// result.
enum : unsigned { DES_ENCRYPT = 0, DES_DECRYPT = 1, DES_HW = 2 };

// Encrypts or decrypts a buffer in place, each block of eight bytes by itself. The buffer must have room for whole
// blocks, even if `length` isn't a multiple of eight. The key has eight bytes. Returns 1, or 0 if the mode has DES_HW.
int ecb_crypt(const uint8_t* key, uint8_t* buffer, size_t length, unsigned mode);

// Does the same, but combines each block with the encrypted block before it, and the first block with `ivec`.
// Afterwards, `ivec` has the value with which the next call continues the chain.
int cbc_crypt(const uint8_t* key, uint8_t* buffer, size_t length, unsigned mode, uint8_t* ivec);

// --- Keys and single blocks ---

// The keys of the sixteen rounds.
using DesKeys = std::array<uint64_t, 16>;

// Returns the round keys for a key of eight bytes. The lowest bit of each byte has no effect: it is the parity bit.
DesKeys des_setkey(const uint8_t* key);

// Encrypts or decrypts a block of eight bytes in place.
void des_crypt(const DesKeys& roundKeys, uint8_t* block, bool decrypt);

// Sets the parity bits of a key, so that each byte has an odd number of ones.
void des_setparity(uint8_t* key);

}  // namespace Halvorn::Net
