#include "engine/PropertyList.h"

#include <cstdlib>
#include <pugixml.hpp>

#include "engine/Files.h"
#include "engine/InstalledFiles.h"
#include "engine/Log.h"

namespace engine {

struct PropertyListReader {
  static constexpr int kDeepest = 64;

  static PropertyList value(const pugi::xml_node& node, int depth) {
    PropertyList result;
    const std::string_view kind = node.name();
    if (kind == "dict" && depth < kDeepest) {
      for (pugi::xml_node key = node.child("key"); key; key = key.next_sibling("key")) {
        if (const pugi::xml_node entry = nextElement(key)) result.entries_[key.text().get()] = value(entry, depth + 1);
      }
    } else if (kind == "true" || kind == "false") {
      result.text_ = kind;
    } else {
      result.text_ = node.text().get();
    }
    return result;
  }

  static pugi::xml_node nextElement(pugi::xml_node node) {
    do {
      node = node.next_sibling();
    } while (node && node.type() != pugi::node_element);
    // A key directly followed by the next key has no value.
    return node && std::string_view(node.name()) == "key" ? pugi::xml_node() : node;
  }
};

PropertyList PropertyList::parse(std::string_view xml, const std::string& nameForLog) {
  constexpr size_t kLargest = 1 << 20;
  if (xml.size() > kLargest) {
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
  return PropertyListReader::value(root, 0);
}

PropertyList PropertyList::load(const std::string& name) {
  const std::optional<std::string> text = files::readText(name);
  if (!text) {
    log("%s: cannot be read", name.c_str());
    return {};
  }
  PropertyList list = parse(*text, name);
  if (!list.empty()) return list;
  const std::optional<std::string> installed = files::replaceDamaged(name);
  return installed ? parse(*installed, name) : list;
}

int PropertyList::integer(int fallback) const {
  char* end = nullptr;
  const long value = std::strtol(text_.c_str(), &end, 10);
  return end == text_.c_str() ? fallback : static_cast<int>(value);
}

double PropertyList::number(double fallback) const {
  char* end = nullptr;
  const double value = std::strtod(text_.c_str(), &end);
  return end == text_.c_str() ? fallback : value;
}

bool PropertyList::flag(bool fallback) const {
  if (text_.empty()) return fallback;
  return text_ == "true" || text_ == "yes" || text_ == "YES" || integer() != 0;
}

const PropertyList& PropertyList::operator[](const std::string& key) const {
  static const PropertyList none;
  const auto found = entries_.find(key);
  return found == entries_.end() ? none : found->second;
}

}  // namespace engine
