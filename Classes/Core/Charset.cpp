#include "Classes/Core/Charset.h"

#include <bit>
#include <clocale>
#include <cstdlib>

#include "Classes/Core/Assert.h"

namespace Halvorn {
namespace {

constexpr bool isContinuation(char byte) { return (byte & 0xC0) == 0x80; }

// Bytes of the sequence that the lead byte announces; 1 also for what can't begin a character.
int announcedLength(char lead) {
  const int ones = std::countl_one(static_cast<unsigned char>(lead));
  return ones >= 2 && ones <= 6 ? ones : 1;
}

}  // namespace

std::string_view utf8_prefix(std::string_view text, size_t most) {
  if (text.size() <= most) return text;
  size_t end = most;
  while (end > 0 && most - end < 3 && isContinuation(text[end]))
    --end;
  // After three steps back without a beginning this is no UTF-8, and one place to cut is as good as another.
  return text.substr(0, isContinuation(text[end]) ? most : end);
}

const char* utf8_next_char(const char* text) {
  int left = announcedLength(*text);
  do {
    ++text;
  } while (--left > 0 && *text);
  return text;
}

std::u32string ConvertUtf8ToUnicode(const char* text) {
  if (!HALVORN_CHECK(text, "ConvertUtf8ToUnicode putf8")) return {};
  static constexpr char32_t kSmallest[] = {0, 0, 0x80, 0x800, 0x10000};  // by length; a smaller value is a forgery
  std::u32string result;
  while (*text) {
    const int length = announcedLength(*text);
    char32_t character = static_cast<unsigned char>(*text++);
    if (length == 1) {
      if (character < 0x80) result += character;
      continue;
    }
    character &= 0x7F >> length;
    int missing = length - 1;
    for (; missing > 0 && isContinuation(*text); --missing)
      character = character << 6 | (*text++ & 0x3F);
    const bool surrogate = character >= 0xD800 && character < 0xE000;
    if (missing == 0 && length <= 4 && character >= kSmallest[length] && character <= 0x10FFFF && !surrogate) {
      result += character;
    }
  }
  return result;
}

std::string ConvertUnicodeToUtf8(const char32_t* text) {
  if (!HALVORN_CHECK(text, "ConvertUnicodeToUtf8 punicode")) return {};
  std::string result;
  const auto put = [&](char32_t byte) { result += static_cast<char>(byte); };
  for (; *text; ++text) {
    const char32_t c = *text;
    if (c < 0x80) {
      put(c);
    } else if (c < 0x800) {
      put(0xC0 | c >> 6);
      put(0x80 | (c & 0x3F));
    } else if (c < 0x10000) {
      put(0xE0 | c >> 12);
      put(0x80 | (c >> 6 & 0x3F));
      put(0x80 | (c & 0x3F));
    } else if (c <= 0x10FFFF) {
      put(0xF0 | c >> 18);
      put(0x80 | (c >> 12 & 0x3F));
      put(0x80 | (c >> 6 & 0x3F));
      put(0x80 | (c & 0x3F));
    }
  }
  return result;
}

void initializeCharset() {
  for (const char* name : {"chs", "zh_CN.UTF-8", "C.UTF-8"}) {
    if (std::setlocale(LC_ALL, name)) return;
  }
}

int appAnsiToUnicode(wchar_t* target, const char* source, int size) {
  return static_cast<int>(std::mbstowcs(target, source, size));
}

int appUnicodeToAnsi(char* target, const wchar_t* source, int size) {
  return static_cast<int>(std::wcstombs(target, source, size));
}

}  // namespace Halvorn
