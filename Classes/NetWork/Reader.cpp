#include "Classes/NetWork/Reader.h"

#include "Classes/Core/Charset.h"

namespace Halvorn::Net {

std::string Reader::Text(size_t width) {
  if (width == 0) return {};
  const auto* text = reinterpret_cast<const char*>(Rest());
  const std::string characters(text, strnlen(text, std::min(width - 1, Left())));
  Skip(width);
  // The sender may have cut the last character in two; there and back again only whole ones are left.
  return ConvertUnicodeToUtf8(ConvertUtf8ToUnicode(characters.c_str()).c_str());
}

}  // namespace Halvorn::Net
