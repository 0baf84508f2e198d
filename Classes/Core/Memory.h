#pragma once

#include <cstddef>

namespace Halvorn {

// Does the same as std::memset().
void* appMemset(void* target, int value, int size);

// Copies a text into a char array of `size` bytes, and fills the rest with zeros. A text that is too long is cut at a
// character boundary, so that the array always ends with a zero.
void appStrcpy(char* target, const char* source, int size);
template <size_t N>
void appStrcpy(char (&target)[N], const char* source) {
  appStrcpy(target, source, static_cast<int>(N));
}

// --- Nobody calls these yet

void appSleep(int milliseconds);

// These functions do the same as std::memcmp() and std::memmove().
int appMemcmp(const void* a, const void* b, int size);
void* appMemmove(void* target, const void* source, int size);

// Returns 1 if all bytes are 0 or there are none. Otherwise returns 0.
int appMemIsZero(const void* data, int size);

// Copies at most `count` bytes of a text, and adds a final zero. `target` must have room for `count` + 1 bytes.
void appSafeStrcpy(char* target, const char* source, int count);

}  // namespace Halvorn
