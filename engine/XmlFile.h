#pragma once

#include <cstddef>
#include <pugixml.hpp>
#include <set>
#include <string>

namespace engine {

// An XML file that people edit. Mistakes in it are logged with the name of the file and the line.
class XmlFile {
 public:
  // Returns the file, which stays valid until the next frame. Until then it isn't loaded again, because a list reads
  // the same layouts for each of its rows.
  //
  // If the root element isn't the expected one, the file is a damaged download, for example the sign-in page of a
  // hotspot. Then the download is deleted, and the installed file takes its place.
  static const XmlFile& load(const std::string& name, bool (*isExpectedRoot)(const pugi::xml_node& root));

  // Parses a text in place of a file. Logs one line if the text is too long or isn't XML.
  void parse(std::string text, const std::string& nameForLog);

  // Returns the root element, which is null if the file is missing or damaged.
  pugi::xml_node root() const { return document_.document_element(); }

  // Logs a mistake at an element. Logs the same mistake only once, because many elements can use the same look.
  void reportMistake(const pugi::xml_node& element, const std::string& mistake) const;

 private:
  std::string fileAndLine(ptrdiff_t offset) const;

  std::string name_;
  std::string text_;
  pugi::xml_document document_;
  mutable std::set<std::string> reportedLines_;
};

}  // namespace engine
