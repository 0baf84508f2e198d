#pragma once

#include <array>
#include <initializer_list>
#include <optional>
#include <pugixml.hpp>
#include <set>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/Layout.h"
#include "engine/Sprite.h"

namespace engine {

// An XML file that people edit: what is wrong in it is logged with the line.
class XmlFile {
 public:
  // Found through the game's look-up, and kept until the next frame: a list reads the same files for each row. A
  // download whose root is not what the file should have is damaged, such as the page of a hotspot.
  static const XmlFile& find(const std::string& name, bool (*isFit)(const pugi::xml_node& root));

  void parse(std::string text, const std::string& name);

  pugi::xml_node root() const { return document_.document_element(); }  // none when the file is missing or damaged
  // Each line and reason once: a look is used in many places.
  void complain(const pugi::xml_node& element, const std::string& reason) const;

 private:
  std::string place(ptrdiff_t offset) const;

  std::string name_, text_;
  pugi::xml_document document_;
  mutable std::set<std::string> said_;
};

// The attributes of one element of a layout, and those of the looks in looks.xml that it is `like`. Each is asked for
// by name and comes as what it should be: none when it is missing or, after a log line, when it is something else. What
// nobody has asked for in the end is a typing mistake.
class Attributes {
 public:
  Attributes(const XmlFile& file, const pugi::xml_node& element, LayoutOwner* owner);

  std::optional<std::string> text(const char* name);
  std::optional<std::string> caption(const char* name);  // where "#N" is text N of the string table
  std::optional<float> number(const char* name);
  std::optional<int> whole(const char* name);
  std::optional<bool> flag(const char* name);
  std::optional<Point> point(const char* name);
  std::optional<Size> size(const char* name);
  std::optional<Color> color(const char* name);
  template <class T>
  std::optional<T> choice(const char* name, std::initializer_list<std::pair<const char*, T>> choices) {
    const Value* value = find(name);
    std::string wanted;
    for (const auto& [word, meaning] : choices) {
      if (value && std::string_view(value->text) == word) return meaning;
      wanted += (wanted.empty() ? "" : " or ") + std::string(word);
    }
    if (value) complain(*value, wanted);
    return std::nullopt;
  }

  // A picture file or, for an element with a `sheet`, the name of a picture in it.
  Ref<SpriteFrame> picture(const char* name);
  Ref<NineSlice> slice(const char* name);  // a picture with the element's `insets`
  ClickHandler handler(const char* name);  // of the screen around the element

  void complainAboutRest() const;

 private:
  struct Value {
    std::string_view name;
    const char* text;
    const XmlFile* file;
    pugi::xml_node element;
    bool asked = false;
  };
  const Value* find(std::string_view name);
  void complain(const Value& value, const std::string& wanted) const;
  // None when the value is missing or is not made of so many numbers.
  template <size_t count>
  std::optional<std::array<float, count>> numbers(const char* name, const char* wanted);

  const char* kind_;
  LayoutOwner* owner_;
  std::vector<Value> values_;
};

}  // namespace engine
