#include "engine/Utf8.h"

namespace engine::utf8 {

char32_t next(std::string_view text, size_t& at) {
  const auto first = static_cast<unsigned char>(text[at++]);
  if (first < 0x80) return first;
  const size_t more = first >= 0xF0 ? 3 : first >= 0xE0 ? 2 : 1;
  if (first < 0xC2 || first > 0xF4 || at + more > text.size()) return kBroken;
  char32_t character = first & (0x3Fu >> more);
  for (size_t i = 0; i < more; ++i) {
    const auto byte = static_cast<unsigned char>(text[at + i]);
    if ((byte & 0xC0) != 0x80) return kBroken;
    character = character << 6 | (byte & 0x3F);
  }
  // A longer form than it needs, or half of a pair: forgeries.
  constexpr char32_t kSmallest[] = {0, 0x80, 0x800, 0x10000};
  const bool isHalf = character >= 0xD800 && character < 0xE000;
  if (character < kSmallest[more] || character > 0x10FFFF || isHalf) return kBroken;
  at += more;
  return character;
}

int length(std::string_view text) {
  int count = 0;
  for (size_t at = 0; at < text.size(); ++count) {
    next(text, at);
  }
  return count;
}

size_t position(std::string_view text, int character) {
  size_t at = 0;
  while (character-- > 0 && at < text.size()) {
    next(text, at);
  }
  return at;
}

std::string_view cut(std::string_view text, size_t bytes) {
  if (text.size() <= bytes) return text;
  const auto isInside = [&](size_t at) { return (text[at] & 0xC0) == 0x80; };
  size_t end = bytes;
  while (end > 0 && bytes - end < 3 && isInside(end)) {
    --end;
  }
  // After three steps back without a beginning this is no UTF-8, and one place to cut is as good as another.
  return text.substr(0, isInside(end) ? bytes : end);
}

}  // namespace engine::utf8
