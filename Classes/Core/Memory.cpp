/*
 * Wraps standard memory and sleep calls, and adds a zero test and two text copies that read a
 * bounded part of the source.
 */
#include "Classes/Core/Memory.h"

#include <algorithm>
#include <chrono>
#include <cstring>
#include <thread>

#include "engine/Utf8.h"

namespace Halvorn {

void* appMemset(void* target, int value, int size) { return std::memset(target, value, size); }

void appStrcpy(char* target, const char* source, int size) {
  if (size < 1) return;
  const std::string_view text(source, strnlen(source, size));
  // Keeps one byte for the final zero: with size 4, "abcd" becomes "abc", and one zero follows.
  const std::string_view fittingText = engine::utf8::truncated(text, size - 1);
  char* end = std::copy(fittingText.begin(), fittingText.end(), target);
  std::memset(end, 0, size - fittingText.size());
}

void appSleep(int milliseconds) { std::this_thread::sleep_for(std::chrono::milliseconds(milliseconds)); }

int appMemcmp(const void* a, const void* b, int size) { return std::memcmp(a, b, size); }

void* appMemmove(void* target, const void* source, int size) { return std::memmove(target, source, size); }

int appMemIsZero(const void* data, int size) {
  const char* bytes = static_cast<const char*>(data);
  // A negative size counts as 0. Otherwise, the end would lie before the beginning.
  return std::all_of(bytes, bytes + std::max(size, 0), [](char byte) { return byte == 0; });
}

void appSafeStrcpy(char* target, const char* source, int count) {
  const size_t length = strnlen(source, count);
  // Unlike appStrcpy(), this can split a UTF-8 character, and the bytes after the zero keep their
  // values.
  std::memcpy(target, source, length);
  target[length] = '\0';
}

}  // namespace Halvorn
