#pragma once

#include <map>
#include <string>
#include <string_view>

namespace engine {

// A value of a property list in XML form: a text or a dictionary. Numbers and booleans are stored as texts. Arrays
// aren't supported, because the game's files contain none: they are read as empty values.
//
// A missing entry is an empty value, too, so that look-ups can be chained:
//   config["LoginAlly"]["android"][ally].text()
class PropertyList {
 public:
  PropertyList() = default;
  explicit PropertyList(std::string text) : text_(std::move(text)) {}

  // Both functions log one line and return an empty value if the property list is missing or damaged.
  static PropertyList load(const std::string& file);
  static PropertyList parse(std::string_view xml, const std::string& nameForLog);

  bool empty() const { return text_.empty() && entries_.empty(); }

  const std::string& text() const { return text_; }
  // Returns the number at the beginning of the text, or the fallback if there is none.
  int integer(int fallback = 0) const;
  double number(double fallback = 0) const;
  // Returns true for "true", "yes", "YES" and numbers other than 0. Returns the fallback if the text is empty.
  bool flag(bool fallback = false) const;

  // Returns an entry of a dictionary, or an empty value if it is missing.
  const PropertyList& operator[](const std::string& key) const;
  const std::map<std::string, PropertyList>& entries() const { return entries_; }

 private:
  friend struct PropertyListReader;
  std::string text_;
  std::map<std::string, PropertyList> entries_;
};

}  // namespace engine
