#include "Classes/Core/Charset.h"

#include <bit>
#include <clocale>
#include <cstdlib>
#include <string_view>

#include "Classes/Core/Assert.h"
#include "engine/Utf8.h"

namespace Halvorn {

const char* utf8_next_char(const char* text) {
  const int ones = std::countl_one(static_cast<unsigned char>(*text));
  int left = ones >= 2 && ones <= 6 ? ones : 1;  // as the lead byte announces
  do {
    ++text;
  } while (--left > 0 && *text);
  return text;
}

std::u32string ConvertUtf8ToUnicode(const char* text) {
  if (!HALVORN_CHECK(text, "ConvertUtf8ToUnicode putf8")) return {};
  const std::string_view source = text;
  std::u32string result;
  for (size_t at = 0; at < source.size();) {
    const size_t begin = at;
    const char32_t character = engine::utf8::next(source, at);
    if (character != engine::utf8::kBroken || at - begin > 1) result += character;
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
