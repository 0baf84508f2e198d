#include "engine/Utf8.h"

namespace engine::utf8 {

char32_t next(std::string_view text, size_t& at) {
  constexpr char32_t kBroken = 0xFFFD;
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
  at += more;
  return character;
}

int length(std::string_view text) {
  int count = 0;
  for (size_t at = 0; at < text.size(); ++count)
    next(text, at);
  return count;
}

size_t position(std::string_view text, int character) {
  size_t at = 0;
  while (character-- > 0 && at < text.size())
    next(text, at);
  return at;
}

std::string_view cut(std::string_view text, size_t bytes) {
  size_t end = 0;
  for (size_t at = 0; at < text.size(); end = at) {
    next(text, at);
    if (at > bytes) break;
  }
  return text.substr(0, end);
}

}  // namespace engine::utf8
