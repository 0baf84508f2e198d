#pragma once

#include <cstdint>
#include <string>

#include "Classes/GameLogic/Net/Shop.h"

// What the pages of recruitment share with one another, and with the draw of skill books.
namespace Halvorn {

// What a draw costs now. When one for ingots is free, ten are cheaper.
int drawPrice(GameNet::Draw kind);
std::string countdownText(int32_t seconds);  // "01:02:05"

// Asks for heroes, unless there is no room for more.
void recruit(GameNet::Draw kind);

// Free draws come nearer while the player is elsewhere.
void tickRecruits(float dt);

}  // namespace Halvorn
