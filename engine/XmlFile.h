#pragma once

#include <cstddef>
#include <pugixml.hpp>
#include <set>
#include <string>

namespace engine {

// An XML file that people edit, such as a layout. Mistakes in it are logged with the name of the file and the line.
class XmlFile {
 public:
  // Returns the parsed file. The reference is valid until the next frame. Until then, further calls return the same
  // object, so that a list parses the layout of its rows only once.
  //
  // If the root element isn't the expected one, the file may be a damaged download, for example the sign-in page of a
  // hotspot. Such a download is deleted, and the installed file is loaded in its place, so that the screen still opens.
  static const XmlFile& load(const std::string& name, bool (*isExpectedRoot)(const pugi::xml_node& root));

  // Parses this text as the contents of the file. Logs one line if the text is too long or isn't XML.
  void parse(std::string text, const std::string& nameForLog);

  // Returns the root element, which is null if the file is missing or damaged.
  pugi::xml_node root() const { return document_.document_element(); }

  // Logs a mistake at an element. Repetitions aren't logged: a mistake in a look (see Attributes) is reported again by
  // each element that uses the look.
  void reportMistake(const pugi::xml_node& element, const std::string& mistake) const;

 private:
  void read(const std::string& name, bool (*isExpectedRoot)(const pugi::xml_node& root));
  std::string fileAndLine(ptrdiff_t offset) const;

  std::string name_;
  std::string text_;
  pugi::xml_document document_;
  mutable std::set<std::string> reportedMistakes_;
};

}  // namespace engine
