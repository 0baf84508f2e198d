#pragma once

#include <string>

namespace Halvorn::GameNet {

// Called when any player has killed the world boss. Requests the final ranking. If the screen with the fight is open,
// also shows the end of the fight there.
//
// If the signed-in player himself has killed the boss, the handler of the reply to his attack calls this function.
// Otherwise, the handler of the message about attacks does, which the server sends to all players.
void onWorldBossKilled(const std::string& killerName);

}  // namespace Halvorn::GameNet
