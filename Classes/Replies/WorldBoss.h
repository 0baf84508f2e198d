#pragma once

#include <string>

namespace Halvorn::GameNet {

// Somebody has struck the last blow.
void worldBossFell(const std::string& killer);

}  // namespace Halvorn::GameNet
