#pragma once

#include <map>
#include <memory>
#include <string>
#include <string_view>

namespace engine {

// A value of a property list (the XML form): a text or a dictionary; of arrays nothing is kept. Numbers and booleans
// are kept as their text ("true" and "false" for booleans). Looking up what is not there gives an empty value, so
// look-ups can be chained:
//   config["LoginAlly"]["android"][ally].text()
class PropertyList {
 public:
  PropertyList() = default;
  explicit PropertyList(std::string text) : text_(std::move(text)) {}

  // Reads a file through the game's look-up. A missing or broken file gives one log line and an empty value.
  static PropertyList load(const std::string& name);
  static PropertyList parse(std::string_view xml, const std::string& nameForLog);

  bool empty() const { return text_.empty() && entries_.empty(); }

  const std::string& text() const { return text_; }
  int integer(int fallback = 0) const;
  double number(double fallback = 0) const;
  bool flag(bool fallback = false) const;  // "true", "yes" or a number other than 0

  const PropertyList& operator[](const std::string& key) const;
  const std::map<std::string, PropertyList>& entries() const { return entries_; }

 private:
  friend struct PropertyListReader;
  std::string text_;
  std::map<std::string, PropertyList> entries_;
};

}  // namespace engine
