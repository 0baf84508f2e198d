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
// The first line contains the version of the whole list. Each other line describes a file: its path, its revision and
// its size in bytes. The revision is a number that changes whenever the file changes. Only downloaded files in the
// resource folder have a size.
struct ResourceList {
  struct File {
    int revision = 0;
    std::optional<int64_t> size;
  };

  std::string versionLine;
  std::map<std::string, File> files;  // files by path
};

inline const std::string kResourceListName = "res";

// Reads a list. Ignores lines without a revision, and lines whose path isn't allowed. If several lines have the same
// path, uses the first one.
ResourceList parseResourceList(const std::string& text);

// Returns the version of a list. Returns -1 if there is no list (the text is empty), and 0 if its first line contains
// no version.
int resourceVersion(const std::string& listText);

// Returns the line that describes a file, with its line break.
std::string formatResourceLine(const std::string& path, const ResourceList::File& file);

// Returns whether a resource file may have this path. The path must not lead out of the resource folder. It must also
// not begin with the name of the resource list, because the file would take the list's place.
bool isResourcePath(const std::string& path);

}  // namespace VM
