#include "Classes/Core/Charset.h"

#include <bit>
#include <clocale>
#include <cstdlib>
#include <string_view>

#include "Classes/Core/Assert.h"
#include "engine/Utf8.h"

namespace Halvorn {

// --- UTF-8

const char* utf8_next_char(const char* text) {
  // The first byte of a long character begins with as many one bits as the character has bytes. All other bytes count
  // as one character each.
  const int leadingOnes = std::countl_one(static_cast<unsigned char>(*text));
  const bool isLongCharacter = leadingOnes >= 2 && leadingOnes <= 6;
  const int length = isLongCharacter ? leadingOnes : 1;

  const char* next = text + 1;
  for (int i = 1; i < length && *next; ++i) {
    ++next;
  }
  return next;
}

std::u32string ConvertUtf8ToUnicode(const char* text) {
  if (!HALVORN_CHECK(text, "ConvertUtf8ToUnicode putf8")) return {};

  const std::string_view source = text;
  std::u32string result;
  size_t position = 0;
  while (position < source.size()) {
    const size_t begin = position;
    const char32_t character = engine::utf8::next(source, position);

    // For an invalid byte, engine::utf8::next() returns the replacement character.
    // The text can also contain this character itself, which has three bytes.
    const bool isInvalidByte = character == engine::utf8::kBroken && position - begin == 1;
    if (!isInvalidByte) result += character;
  }
  return result;
}

namespace {

// Appends a character in UTF-8. Does nothing for a number that stands for no character.
void appendUtf8(std::string& text, char32_t character) {
  const auto append = [&](char32_t byte) { text += static_cast<char>(byte); };
  // Each further byte of a long character has six of its bits.
  const auto appendBits = [&](int shift) { append(0x80 | (character >> shift & 0x3F)); };

  if (character < 0x80) {
    append(character);
  } else if (character < 0x800) {
    append(0xC0 | character >> 6);
    appendBits(0);
  } else if (character < 0x10000) {
    append(0xE0 | character >> 12);
    appendBits(6);
    appendBits(0);
  } else if (character <= 0x10FFFF) {
    append(0xF0 | character >> 18);
    appendBits(12);
    appendBits(6);
    appendBits(0);
  }
}

}  // namespace

std::string ConvertUnicodeToUtf8(const char32_t* text) {
  if (!HALVORN_CHECK(text, "ConvertUnicodeToUtf8 punicode")) return {};

  std::string result;
  for (; *text; ++text) {
    appendUtf8(result, *text);
  }
  return result;
}

// --- The process's locale

void initializeCharset() {
  // The names differ by platform. The last one is a fallback, which isn't Chinese but has the same charset.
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
