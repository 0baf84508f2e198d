#pragma once

#include <optional>
#include <string>

// Functions for the installed version of a file. Most code needs only Files.h, whose functions prefer the downloaded
// version if there is one. Files.cpp defines both.
namespace engine::files {

// Returns the full path of the installed file, or "" if there is none.
std::string installedPath(const std::string& name);

// Deletes the downloaded version of a file, which the caller has found to be damaged. The game will download it again
// later. Returns the contents of the installed version. Returns null if there is none, or if nothing was deleted.
std::optional<std::string> replaceDamagedDownload(const std::string& name);

}  // namespace engine::files
