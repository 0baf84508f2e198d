#include "engine/Utf8.h"

namespace engine::utf8 {
namespace {

// Whether the byte is a continuation byte: the second, third or fourth byte of a character.
bool isContinuation(char byte) { return (byte & 0xC0) == 0x80; }

}  // namespace

char32_t readCharacter(std::string_view text, size_t& at) {
  const auto first = static_cast<unsigned char>(text[at]);
  ++at;
  if (first < 0x80) return first;

  size_t continuations = 1;  // number of continuation bytes
  if (first >= 0xE0) continuations = 2;
  if (first >= 0xF0) continuations = 3;
  const bool canBeFirst = first >= 0xC2 && first <= 0xF4;
  if (!canBeFirst || at + continuations > text.size()) return kReplacementCharacter;

  // Each continuation byte contains six bits of the character. The first byte contains five bits if one continuation
  // byte follows, four bits if there are two, and three bits if there are three.
  char32_t character = first & (0x3Fu >> continuations);
  for (size_t i = 0; i < continuations; ++i) {
    const char byte = text[at + i];
    if (!isContinuation(byte)) return kReplacementCharacter;
    character = character << 6 | (byte & 0x3F);
  }

  // Rejects characters that have more bytes than necessary (*overlong* ones), and halves of UTF-16 pairs
  // (*surrogates*). Only forged texts contain them.
  constexpr char32_t kSmallest[] = {0, 0x80, 0x800, 0x10000};  // index: number of continuation bytes
  constexpr char32_t kLargest = 0x10FFFF;
  const bool isOverlong = character < kSmallest[continuations];
  const bool isSurrogate = character >= 0xD800 && character < 0xE000;
  if (isOverlong || isSurrogate || character > kLargest) return kReplacementCharacter;

  at += continuations;
  return character;
}

int characterCount(std::string_view text) {
  int count = 0;
  size_t at = 0;
  while (at < text.size()) {
    readCharacter(text, at);
    ++count;
  }
  return count;
}

size_t byteIndexOf(std::string_view text, int character) {
  size_t at = 0;
  for (int i = 0; i < character && at < text.size(); ++i) {
    readCharacter(text, at);
  }
  return at;
}

std::string_view truncated(std::string_view text, size_t bytes) {
  if (text.size() <= bytes) return text;

  // If the end would divide a character, moves the end back to the character's first byte.
  constexpr size_t kMaxContinuations = 3;
  size_t end = bytes;
  while (end > 0 && bytes - end < kMaxContinuations && isContinuation(text[end])) {
    --end;
  }

  // If there is no first byte, the text isn't UTF-8. Then there is no character to keep whole.
  const bool hasFirstByte = !isContinuation(text[end]);
  return text.substr(0, hasFirstByte ? end : bytes);
}

}  // namespace engine::utf8
