#pragma once

#include <cstddef>

namespace Halvorn {

void* appMemset(void* target, int value, int size);

// Fills a fixed char array of `size` bytes: the text, cut at a character boundary where it is too long, then zeros.
void appStrcpy(char* target, const char* source, int size);
template <size_t N>
void appStrcpy(char (&target)[N], const char* source) {
  appStrcpy(target, source, static_cast<int>(N));
}

// --- Nobody calls these yet

void appSleep(int milliseconds);
int appMemcmp(const void* a, const void* b, int size);
int appMemIsZero(const void* data, int size);  // 1 when all bytes are zero, also for none
void* appMemmove(void* target, const void* source, int size);
// Copies at most `count` bytes of a text into a buffer of at least `count` + 1 bytes.
void appSafeStrcpy(char* target, const char* source, int count);

}  // namespace Halvorn
