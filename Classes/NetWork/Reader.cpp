#include "Classes/NetWork/Reader.h"

#include "Classes/Core/Charset.h"

namespace Halvorn::Net {

std::string textOf(const char* field, size_t width) {
  const std::string characters(field, strnlen(field, width));
  // There and back again only whole ones are left.
  return ConvertUnicodeToUtf8(ConvertUtf8ToUnicode(characters.c_str()).c_str());
}

std::string Reader::Text(size_t width) {
  if (width == 0) return {};
  const std::string text = textOf(reinterpret_cast<const char*>(Rest()), std::min(width - 1, Left()));
  Skip(width);
  return text;
}

std::string Reader::FullText(size_t width) {
  const std::string text = textOf(reinterpret_cast<const char*>(Rest()), std::min(width, Left()));
  Skip(width);
  return text;
}

}  // namespace Halvorn::Net
