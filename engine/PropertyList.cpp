/*
 * Turns XML property lists into a tree of PropertyList values, whose texts are converted to
 * numbers and flags only on request. load() passes a file's text to parse(), which checks size and
 * syntax before readValue() and readDictionary() call each other once per nesting level. If the
 * result is empty, load() parses the text from replaceDamagedDownload() instead, but just once, so
 * a bad replacement cannot cause a loop.
 */
#include "engine/PropertyList.h"

#include <cstdlib>
#include <optional>
#include <pugixml.hpp>

#include "engine/Files.h"
#include "engine/InstalledFiles.h"
#include "engine/Log.h"

namespace engine {

// Creates the values of a property list from XML elements.
struct PropertyListReader {
  // Maximum nesting depth of dictionaries, in case a file is damaged. A deeper dictionary is read as a text.
  static constexpr int kMaxDepth = 64;

  static PropertyList readValue(const pugi::xml_node& element, int depth) {
    const std::string_view kind = element.name();
    // The limit bounds the recursion: the root has depth 0, so dictionaries at depths 0 to 63 are
    // read as such.
    if (kind == "dict" && depth < kMaxDepth) return readDictionary(element, depth);
    // These elements carry their value in their name, not in a text.
    if (kind == "true" || kind == "false") return PropertyList(std::string(kind));
    return PropertyList(element.text().get());
  }

  static PropertyList readDictionary(const pugi::xml_node& element, int depth) {
    PropertyList result;
    for (const pugi::xml_node key : element.children("key")) {
      const pugi::xml_node value = findValue(key);
      // If a key occurs twice, the later value replaces the earlier one.
      if (value) result.entries_[key.text().get()] = readValue(value, depth + 1);
    }
    return result;
  }

  // Returns the value of a key, which is the next element. Returns null if the key has no value.
  static pugi::xml_node findValue(const pugi::xml_node& key) {
    pugi::xml_node next = key.next_sibling();
    while (next && next.type() != pugi::node_element) {
      next = next.next_sibling();
    }
    // Without this check, a key that lacks a value would take the following key as its value. At
    // the end of the dictionary, the null node has an empty name and is returned as it is.
    const bool isNextKey = std::string_view(next.name()) == "key";
    return isNextKey ? pugi::xml_node() : next;
  }
};

PropertyList PropertyList::parse(std::string_view xml, const std::string& nameForLog) {
  constexpr size_t kMaxSize = 1 << 20;  // bytes
  if (xml.size() > kMaxSize) {
    log("%s: refused, %zu bytes are too many for a property list", nameForLog.c_str(), xml.size());
    return {};
  }

  pugi::xml_document document;
  const pugi::xml_parse_result result = document.load_buffer(xml.data(), xml.size());
  const pugi::xml_node root = document.child("plist").first_child();
  if (!result || !root) {
    log("%s: not a property list: %s", nameForLog.c_str(), result ? "no content" : result.description());
    return {};
  }
  constexpr int kRootDepth = 0;
  return PropertyListReader::readValue(root, kRootDepth);
}

PropertyList PropertyList::load(const std::string& file) {
  const std::optional<std::string> text = files::readText(file);
  if (!text) {
    log("%s: cannot be read", file.c_str());
    return {};
  }
  PropertyList list = parse(*text, file);
  if (!list.empty()) return list;

  const std::optional<std::string> installedText = files::replaceDamagedDownload(file);
  return installedText ? parse(*installedText, file) : PropertyList();
}

int PropertyList::integer(int fallback) const {
  char* end = nullptr;
  const long value = std::strtol(text_.c_str(), &end, 10);
  // strtol leaves `end` at the start if it finds no digits: "12px" gives 12, "px" the fallback.
  const bool isNumber = end != text_.c_str();
  return isNumber ? static_cast<int>(value) : fallback;
}

double PropertyList::number(double fallback) const {
  char* end = nullptr;
  const double value = std::strtod(text_.c_str(), &end);
  const bool isNumber = end != text_.c_str();
  return isNumber ? value : fallback;
}

bool PropertyList::flag(bool fallback) const {
  if (text_.empty()) return fallback;
  // Other texts, such as "no", give false and not the fallback, because integer() returns 0 for
  // them.
  return text_ == "true" || text_ == "yes" || text_ == "YES" || integer() != 0;
}

const PropertyList& PropertyList::operator[](const std::string& key) const {
  // Static, because callers keep a reference to it while they chain look-ups.
  static const PropertyList empty;
  const auto found = entries_.find(key);
  return found == entries_.end() ? empty : found->second;
}

}  // namespace engine
