#include "peer/Text.h"

#include <algorithm>
#include <charconv>
#include <cstdint>
#include <optional>

namespace peer {
namespace {

constexpr size_t kEscapeSize = 3;  // size of an escaped character such as "%20"

// Returns the escaped character at the beginning of the text: a space for "%20b". Returns nothing if the text begins
// with an ordinary character.
std::optional<char> findEscapedCharacter(std::string_view text) {
  if (!text.starts_with('%') || text.size() < kEscapeSize) return std::nullopt;
  uint8_t character = 0;
  const char* const digits = text.data() + 1;
  const char* const end = text.data() + kEscapeSize;
  const bool hasTwoDigits = std::from_chars(digits, end, character, 16).ptr == end;
  if (!hasTwoDigits) return std::nullopt;
  return static_cast<char>(character);
}

}  // namespace

std::string_view takePart(std::string_view& text, char separator) {
  const std::string_view part = text.substr(0, text.find(separator));
  const bool hasSeparator = part.size() < text.size();
  text.remove_prefix(hasSeparator ? part.size() + 1 : part.size());
  return part;
}

std::string decodeUrl(std::string_view url) {
  std::string result;
  while (!url.empty()) {
    const std::optional<char> escaped = findEscapedCharacter(url);
    result += escaped.value_or(url.front());
    url.remove_prefix(escaped ? kEscapeSize : 1);
  }
  return result;
}

}  // namespace peer
