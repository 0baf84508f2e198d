#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

// The cipher DES. The first bytes of every connection are encrypted with it: see KeyBlock in Frames.h.
namespace Halvorn::Net {

// --- Whole buffers ---

// Modes of ecb_crypt and cbc_crypt. DES_HW can be added to one of the other modes. It asks for a hardware device, which
// doesn't exist: the result in the buffer is the same, but the functions return 0.
enum : unsigned { DES_ENCRYPT = 0, DES_DECRYPT = 1, DES_HW = 2 };

// Encrypts or decrypts a buffer in place, in ECB mode: each block of eight bytes on its own. The key has eight bytes.
// If `length` isn't a multiple of eight, the buffer must still have room for the whole last block. Returns 1, or 0 for
// DES_HW.
int ecb_crypt(const uint8_t* key, uint8_t* buffer, size_t length, unsigned mode);

// Encrypts or decrypts a buffer like ecb_crypt, but in CBC mode: before a block is encrypted, it is XORed with the
// previous encrypted block. The first block is XORed with the initialization vector, which is the eight bytes of
// `ivec`. Stores the last encrypted block in `ivec`, so that the next call continues the chain.
int cbc_crypt(const uint8_t* key, uint8_t* buffer, size_t length, unsigned mode, uint8_t* ivec);

// --- Keys and single blocks ---

// The keys of the sixteen rounds in which DES encrypts a block.
using DesKeys = std::array<uint64_t, 16>;

// Returns the round keys for a key of eight bytes. The lowest bit of each byte has no effect: it is the parity bit.
DesKeys des_setkey(const uint8_t* key);

// Encrypts or decrypts a block of eight bytes in place.
void des_crypt(const DesKeys& roundKeys, uint8_t* block, bool decrypt);

// Sets the parity bits of a key, so that each byte has an odd number of ones.
void des_setparity(uint8_t* key);

}  // namespace Halvorn::Net
