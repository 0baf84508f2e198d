#pragma once

#include <optional>
#include <string>

namespace engine::files {

// The file as it was installed, past any downloaded copy: for who finds that one damaged. None when there is none.
std::optional<std::string> readInstalled(const std::string& name);

}  // namespace engine::files
