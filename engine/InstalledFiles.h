#pragma once

#include <optional>
#include <string>

namespace engine::files {

// For who finds a file damaged: removes the downloaded copy, so that it is fetched again, and gives the file as it was
// installed. None when there is no other.
std::optional<std::string> replaceDamaged(const std::string& name);

}  // namespace engine::files
