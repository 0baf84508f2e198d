#pragma once

#include <string>

namespace Halvorn::GameNet {

// Called when a player has killed the world boss. Requests the final ranking. If the signed-in player watches the
// fight, also shows its end.
//
// If the signed-in player himself has killed the boss, the client learns it from the reply to his attack. Otherwise, it
// learns it from the message about the attack that the server sends to all players.
void onWorldBossKilled(const std::string& killerName);

}  // namespace Halvorn::GameNet
