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

// The attributes of one element in a layout. If the element has the attribute `like`, they include those of a *look*,
// which is a set of attributes with a name in layout/looks.xml.
//
// Each function reads the attribute with the given name. It returns null if the attribute is missing. It also returns
// null, and logs the mistake, if the value has the wrong form.
class Attributes {
 public:
  Attributes(const XmlFile& file, const pugi::xml_node& element, LayoutOwner* owner);

  std::optional<std::string> text(const char* name);
  std::optional<std::string> caption(const char* name);  // a text for the player; see layoutText
  std::optional<float> number(const char* name);
  std::optional<int> integer(const char* name);
  std::optional<bool> flag(const char* name);  // "yes" or "no"
  std::optional<Point> point(const char* name);
  std::optional<Size> size(const char* name);
  std::optional<Color> color(const char* name);

  // Reads an attribute with a fixed set of values. `choices` contains the result for each of them.
  template <class T>
  std::optional<T> choice(const char* name, std::initializer_list<std::pair<const char*, T>> choices) {
    const Value* value = read(name);
    if (!value) return std::nullopt;

    std::string expected;
    for (const auto& [text, result] : choices) {
      if (std::string_view(value->text) == text) return result;
      if (!expected.empty()) expected += " or ";
      expected += text;
    }
    reportMistake(*value, expected);
    return std::nullopt;
  }

  // Reads the name of a picture file or, if the element has the attribute `sheet`, of a picture in that sheet.
  Ref<SpriteFrame> picture(const char* name);
  // Reads the name of a picture in the same way. The element's attribute `insets` contains the widths of the edges,
  // which don't stretch.
  Ref<NineSlice> slice(const char* name);
  // Reads the name of a click handler, and looks it up in the screen that contains the element.
  ClickHandler handler(const char* name);

  // Logs every attribute that no function has read, because its name must be a typing mistake.
  void reportUnread() const;

 private:
  struct Value {
    std::string_view name;
    const char* text;
    const XmlFile* file;
    pugi::xml_node element;  // the element itself, or a look
    bool wasRead = false;
  };
  const Value* read(std::string_view name);
  void reportMistake(const Value& value, const std::string& expected) const;
  template <size_t count>
  std::optional<std::array<float, count>> numbers(const char* name, const char* expected);

  const char* elementName_;
  LayoutOwner* owner_;
  std::vector<Value> values_;
};

}  // namespace engine
