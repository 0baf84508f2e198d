#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <string>

namespace VM {

// A list of resource files. The app package, the resource folder and the update server each have such a list. It is a
// text file with the name "res":
//   Ver:42
//   ui/login.xml,7
//   ui/logo.png,3,20415
//
// The first line contains the version of all resources together. Each other line contains the path of a file and its
// revision, which changes with the file. In the resource folder, the size in bytes follows if the file was downloaded.
struct ResourceList {
  struct File {
    int revision = 0;
    std::optional<int64_t> size;
  };

  std::string versionLine;
  std::map<std::string, File> files;  // by path
};

inline const std::string kResourceListName = "res";

// Reads a list. Ignores lines without a revision, and lines whose path isn't allowed. If a path occurs twice, uses its
// first line.
ResourceList parseResourceList(const std::string& text);

// Returns the version of a list. Returns -1 if the text is empty, and 0 if its first line contains no version.
int resourceVersion(const std::string& listText);

// Returns a line of a list, with its line break.
std::string formatResourceLine(const std::string& path, const ResourceList::File& file);

// Returns whether a resource file may have this path. A path must not lead out of the resource folder, and it must not
// replace the list.
bool isResourcePath(const std::string& path);

}  // namespace VM
