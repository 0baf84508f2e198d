#pragma once

#include <string>

namespace Halvorn::GameNet {

// Called when a player has killed the world boss. Requests the final ranking. If the signed-in player watches the
// fight, also shows its end.
//
// If he has killed the boss himself, the client learns it from the reply to his attack. Otherwise, the server sends a
// message about the attack.
void worldBossFell(const std::string& killerName);

}  // namespace Halvorn::GameNet
