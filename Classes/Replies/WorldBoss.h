#pragma once

#include <string>

namespace Halvorn::GameNet {

// Called when any player has killed the world boss. Requests the final ranking. If the screen with the fight is open,
// also shows the end of the fight there.
//
// There are two callers. If the signed-in player himself has killed the boss, it is the handler of the reply to his
// attack. Otherwise, it is the handler of the message about attacks, which the server sends to all players.
void onWorldBossKilled(const std::string& killerName);

}  // namespace Halvorn::GameNet
