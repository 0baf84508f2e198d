#pragma once

#include <optional>
#include <string>

// Functions for the installed version of a file. Most code needs only Files.h, whose functions prefer the downloaded
// version if there is one. Files.cpp defines both.
namespace engine::files {

// Returns the full path of the installed file, or "" if there is none.
std::string installedPath(const std::string& name);

// Deletes a downloaded file that the caller has found to be damaged, and returns the contents of the installed version.
// The game will download the file again later. Returns null if the file wasn't downloaded, can't be deleted or has no
// installed version.
std::optional<std::string> replaceDamagedDownload(const std::string& name);

}  // namespace engine::files
