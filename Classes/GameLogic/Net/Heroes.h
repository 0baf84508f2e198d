#pragma once

#include <cstdint>

// The player's heroes: main id 5.
namespace Halvorn::GameNet {

// Sends a resting hero into battle.
bool Send_NGH_Hero_Move(uint64_t hero);

}  // namespace Halvorn::GameNet
