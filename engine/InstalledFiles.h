#pragma once

#include <optional>
#include <string>

// Access to the files that were installed with the game, even if newer ones were downloaded. Files.cpp defines these
// functions, and Files.h explains how downloaded files replace the installed ones.
namespace engine::files {

// Returns the full path of the installed file, or "" if there is none.
std::string installedPath(const std::string& name);

// Deletes the downloaded version of a damaged file, so that the game downloads it again later. Returns the contents of
// the installed version, or null if it doesn't exist or no downloaded version was deleted.
std::optional<std::string> replaceDamagedDownload(const std::string& name);

}  // namespace engine::files
