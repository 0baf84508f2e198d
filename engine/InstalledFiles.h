#pragma once

#include <optional>
#include <string>

// Access to the files that were installed with the game. Downloaded files can replace them, see Files.h.
namespace engine::files {

// Returns the full path of the installed file, even if a newer one was downloaded. Returns "" if there is none.
std::string installedPath(const std::string& name);

// Replaces a damaged file by the installed one: deletes the downloaded file, so that the game downloads it again later,
// and returns the contents of the installed file. Returns null if the file wasn't downloaded, or isn't installed.
std::optional<std::string> replaceDamaged(const std::string& name);

}  // namespace engine::files
