#include "Classes/NetWork/Reader.h"

#include "Classes/Core/Charset.h"

namespace Halvorn::Net {

std::string textOf(const char* field, size_t width) {
  const std::string text(field, strnlen(field, width));
  // The conversion to code points skips invalid bytes, such as those of an incomplete last character.
  const std::u32string characters = ConvertUtf8ToUnicode(text.c_str());
  return ConvertUnicodeToUtf8(characters.c_str());
}

std::string Reader::Text(size_t width) {
  if (width == 0) return {};
  const size_t longestText = width - 1;
  const std::string text = textOf(reinterpret_cast<const char*>(UnreadData()), std::min(longestText, BytesLeft()));
  Skip(width);
  return text;
}

std::string Reader::UnterminatedText(size_t width) {
  const std::string text = textOf(reinterpret_cast<const char*>(UnreadData()), std::min(width, BytesLeft()));
  Skip(width);
  return text;
}

}  // namespace Halvorn::Net
