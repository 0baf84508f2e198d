#pragma once

#include <string>

namespace Halvorn::GameNet {

// Somebody has struck the last blow.
void onWorldBossKilled(const std::string& killer);

}  // namespace Halvorn::GameNet
