#pragma once

#include <array>
#include <cstddef>
#include <initializer_list>
#include <optional>
#include <pugixml.hpp>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/Layout.h"
#include "engine/Sprite.h"
#include "engine/XmlFile.h"

namespace engine {

// The attributes of one element in a layout, including those of the element's *look*. A look is a set of attributes in
// layout/looks.xml that many elements can use. An element names its look in the attribute `like`.
//
// The parameter `name` selects the attribute that a function reads. If the attribute is missing, the function returns
// null. If the value has the wrong form, the function logs the mistake and returns null, too.
class Attributes {
 public:
  Attributes(const XmlFile& file, const pugi::xml_node& element, LayoutOwner* owner);

  std::optional<std::string> text(const char* name);
  // Returns the text that the player sees (see layoutText).
  std::optional<std::string> caption(const char* name);
  std::optional<float> number(const char* name);
  std::optional<int> integer(const char* name);
  std::optional<bool> flag(const char* name);  // "yes" or "no"
  std::optional<Point> point(const char* name);
  std::optional<Size> size(const char* name);
  std::optional<Color> color(const char* name);

  // Reads an attribute that has only a few possible values. `choices` contains each possible value, and the result that
  // this function returns for it.
  template <class T>
  std::optional<T> choice(const char* name, std::initializer_list<std::pair<const char*, T>> choices) {
    const Attribute* attribute = read(name);
    if (!attribute) return std::nullopt;

    std::string expected;
    for (const auto& [value, result] : choices) {
      if (std::string_view(attribute->value) == value) return result;
      if (!expected.empty()) expected += " or ";
      expected += value;
    }
    reportMistake(*attribute, expected);
    return std::nullopt;
  }

  // Returns the picture that the attribute names. If the element also has the attribute `sheet`, this is a picture in
  // that sheet. Otherwise it is a picture file.
  Ref<SpriteFrame> picture(const char* name);
  // Creates a node that stretches the picture that picture(name) returns. The attribute `insets` contains the widths of
  // the picture's borders (see NineSlice).
  Ref<NineSlice> slice(const char* name);
  // Returns the click handler that the attribute names. The handler belongs to the screen around the element.
  ClickHandler handler(const char* name);

  // Logs the attributes that were never read, because their names are probably misspelt. So an attribute that the
  // element can have must always be read, even when its value isn't needed.
  void reportUnread() const;

 private:
  struct Attribute {
    std::string_view name;
    const char* value;
    const XmlFile* file;
    pugi::xml_node source;  // the element or a look
    bool wasRead = false;
  };
  void addFrom(const XmlFile& file, const pugi::xml_node& source);
  const Attribute* read(std::string_view name);
  void reportMistake(const Attribute& attribute, const std::string& expected) const;
  template <size_t count>
  std::optional<std::array<float, count>> numbers(const char* name, const char* expected);

  pugi::xml_node element_;
  LayoutOwner* owner_;
  std::vector<Attribute> attributes_;
};

}  // namespace engine
