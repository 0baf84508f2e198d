#include "vmlib/ResourceList.h"

#include <algorithm>
#include <cstdlib>

#include "vmlib/Util.h"

namespace VM {
namespace {

int toNumber(const std::string& text) { return static_cast<int>(std::strtol(text.c_str(), nullptr, 10)); }

}  // namespace

ResourceList parseResourceList(const std::string& text) {
  const auto lines = Util::splitString(text, "\n");
  ResourceList list;
  list.versionLine = lines[0];

  for (size_t i = 1; i < lines.size(); ++i) {  // skips the version line
    const auto fields = Util::splitString(lines[i], ",");
    if (fields.size() < 2) continue;
    const std::string& path = fields[0];
    if (!isResourcePath(path)) {
      Util::log("resource list: line %zu names no resource file and is ignored", i + 1);
      continue;
    }

    ResourceList::File file{.revision = toNumber(fields[1])};
    if (fields.size() > 2) file.size = std::strtoll(fields[2].c_str(), nullptr, 10);
    list.files.emplace(path, file);
  }
  return list;
}

int resourceVersion(const std::string& listText) {
  if (listText.empty()) return -1;
  const std::string versionLine = Util::splitString(listText, "\n")[0];
  const auto fields = Util::splitString(versionLine, ":");
  const bool hasVersion = fields.size() >= 2 && fields[0] == "Ver";
  return hasVersion ? toNumber(fields[1]) : 0;
}

std::string formatResourceLine(const std::string& path, const ResourceList::File& file) {
  std::string line = path + "," + std::to_string(file.revision);
  if (file.size) line += "," + std::to_string(*file.size);
  return line + "\n";
}

bool isResourcePath(const std::string& path) {
  const auto isControlCharacter = [](unsigned char c) { return c < 0x20 || c == 0x7F; };
  if (std::ranges::any_of(path, isControlCharacter)) return false;

  const auto names = Util::splitString(path, "/");
  if (names.front() == kResourceListName) return false;

  const auto isForbidden = [](const std::string& name) { return name.empty() || name == "." || name == ".."; };
  return std::ranges::none_of(names, isForbidden);
}

}  // namespace VM
