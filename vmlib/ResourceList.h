#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <string>

namespace VM {

// A list of resource files. The app package, the resource folder and the update server have one each. It is a text file
// with the name "res":
//   Ver:42
//   ui/login.xml,7
//   ui/logo.png,3,20415
//
// The first line contains the version of the whole. The others contain the path of a file and its revision, which
// changes with the file. The list in the resource folder also has the sizes in bytes of downloaded files.
struct ResourceList {
  struct File {
    int revision = 0;
    std::optional<int64_t> size;
  };

  std::string versionLine;
  std::map<std::string, File> files;  // by path
};

inline const std::string kResourceListName = "res";

// Reads a list. Ignores lines without a revision, and paths that aren't allowed. If a path occurs twice, its first line
// counts.
ResourceList parseResourceList(const std::string& text);

// Returns the version of a list: -1 if the text is empty, and 0 if its first line contains no version.
int resourceVersion(const std::string& listText);

// Returns a line of a list, with its line break.
std::string formatResourceLine(const std::string& path, const ResourceList::File& file);

// Returns whether the path is allowed for a resource. It must not lead out of the resource folder, nor replace the list
// in this folder.
bool isResourcePath(const std::string& path);

}  // namespace VM
