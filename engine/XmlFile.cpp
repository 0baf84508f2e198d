/*
 * Loads XML layouts and keeps them in a map for one frame. The first request for a name reads and
 * parses the file, and later ones get the same object, even if that failed. The text stays in
 * memory beside the document, because messages derive line numbers from byte offsets in it.
 */
#include "engine/XmlFile.h"

#include <algorithm>
#include <map>
#include <optional>
#include <utility>

#include "engine/Files.h"
#include "engine/InstalledFiles.h"
#include "engine/Log.h"
#include "engine/MainQueue.h"

namespace engine {
namespace {

constexpr size_t kMaxFileSize = 256 << 10;  // bytes; layouts are much smaller

}  // namespace

const XmlFile& XmlFile::load(const std::string& name, bool (*isExpectedRoot)(const pugi::xml_node& root)) {
  static std::map<std::string, XmlFile> filesOfThisFrame;
  // An empty map means that no clearing is pending, so each filling of the map queues just one.
  if (filesOfThisFrame.empty()) {
    runOnMain([] { filesOfThisFrame.clear(); });  // at the next frame's start
  }

  // Adding further names leaves earlier references valid, since a std::map never moves its
  // elements.
  const auto [entry, isNew] = filesOfThisFrame.try_emplace(name);
  XmlFile& file = entry->second;
  if (isNew) file.read(name, isExpectedRoot);
  return file;
}

void XmlFile::read(const std::string& name, bool (*isExpectedRoot)(const pugi::xml_node& root)) {
  const std::optional<std::string> text = files::readText(name);
  if (!text) {
    log("%s: cannot be read", name.c_str());
    return;
  }
  parse(*text, name);
  // After a failed parse the root is null, so the predicate must accept a null element.
  if (isExpectedRoot(root())) return;

  const std::optional<std::string> installedText = files::replaceDamagedDownload(name);
  if (installedText) parse(*installedText, name);
}

void XmlFile::parse(std::string text, const std::string& nameForLog) {
  name_ = nameForLog;
  text_ = std::move(text);
  if (text_.size() > kMaxFileSize) {
    log("%s: refused, %zu bytes are too many for a layout", name_.c_str(), text_.size());
    return;
  }
  const pugi::xml_parse_result result = document_.load_buffer(text_.data(), text_.size());
  if (!result) {
    log("%s: %s", fileAndLine(result.offset).c_str(), result.description());
    document_.reset();
  }
}

// Returns the name of the file and the line that contains the offset, for example "layout/Main.layout:12".
std::string XmlFile::fileAndLine(ptrdiff_t offset) const {
  const auto position = text_.begin() + std::clamp<ptrdiff_t>(offset, 0, std::ssize(text_));
  const auto line = 1 + std::count(text_.begin(), position, '\n');
  return name_ + ':' + std::to_string(line);
}

void XmlFile::reportMistake(const pugi::xml_node& element, const std::string& mistake) const {
  const std::string message = fileAndLine(element.offset_debug()) + ": " + mistake;
  const bool isNew = reportedMistakes_.insert(message).second;
  if (isNew) log("%s", message.c_str());
}

}  // namespace engine
