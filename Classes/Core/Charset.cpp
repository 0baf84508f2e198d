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
  constexpr int kMaxLength = 6;  // longest character in the original UTF-8

  // The lead byte of a character with several bytes has as many leading 1 bits as the character has bytes. Any other
  // byte counts as a character of its own.
  const int leadingOnes = std::countl_one(static_cast<unsigned char>(*text));
  const bool isLeadByte = leadingOnes >= 2 && leadingOnes <= kMaxLength;
  const int length = isLeadByte ? leadingOnes : 1;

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
    const char32_t character = engine::utf8::readCharacter(source, position);

    // engine::utf8::readCharacter() returns the replacement character for an invalid byte. If the text itself contains
    // this character, it has three bytes and is kept.
    const size_t length = position - begin;
    const bool isInvalidByte = character == engine::utf8::kReplacementCharacter && length == 1;
    if (!isInvalidByte) result += character;
  }
  return result;
}

namespace {

// Appends a code point in UTF-8: a lead byte, whose highest bits tell how many bytes follow, and up to three
// continuation bytes. Does nothing if the number is too high for a code point.
void appendUtf8(std::string& text, char32_t codePoint) {
  const auto appendByte = [&](char32_t byte) { text += static_cast<char>(byte); };
  // A continuation byte contains six bits of the code point.
  const auto appendContinuation = [&](int shift) {
    const char32_t bits = (codePoint >> shift) & 0x3F;
    appendByte(0x80 | bits);
  };

  if (codePoint < 0x80) {
    appendByte(codePoint);
  } else if (codePoint < 0x800) {
    appendByte(0xC0 | (codePoint >> 6));
    appendContinuation(0);
  } else if (codePoint < 0x10000) {
    appendByte(0xE0 | (codePoint >> 12));
    appendContinuation(6);
    appendContinuation(0);
  } else if (codePoint <= 0x10FFFF) {
    appendByte(0xF0 | (codePoint >> 18));
    appendContinuation(12);
    appendContinuation(6);
    appendContinuation(0);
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
  // The name of the Chinese locale differs by platform. The last name is a fallback: this locale isn't Chinese, but it
  // has the same charset.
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
