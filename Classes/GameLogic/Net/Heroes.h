#pragma once

#include "Classes/NetWork/Area.h"

// The player's heroes: main id 5.
namespace Halvorn::GameNet {

// Sends a resting hero into battle.
bool Send_NGH_Hero_Move(uint64_t hero);

void initialize_NMT_GS_HERO(Area& area);

}  // namespace Halvorn::GameNet
