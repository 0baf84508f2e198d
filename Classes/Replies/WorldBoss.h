#pragma once

#include <string>

namespace Halvorn::GameNet {

// Called when a player has killed the world boss. Requests the final ranking, and shows the end of the fight if the
// player watches it. Only the killer's client learns of the kill from the reply to the attack. All others receive a
// message about it.
void worldBossFell(const std::string& killerName);

}  // namespace Halvorn::GameNet
