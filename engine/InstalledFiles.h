#pragma once

#include <optional>
#include <string>

namespace engine::files {

// The full path of a file as it was installed, whatever has been downloaded since; "" when there is none.
std::string installedPath(const std::string& name);

// For who finds a file damaged: removes the downloaded copy, so that it is fetched again, and gives the file as it was
// installed. None when there is no other.
std::optional<std::string> replaceDamaged(const std::string& name);

}  // namespace engine::files
