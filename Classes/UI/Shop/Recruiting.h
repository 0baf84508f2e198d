#pragma once

#include <cstdint>
#include <string>

#include "Classes/Data/ShopTables.h"
#include "Classes/GameLogic/Net/Shop.h"

// What the pages of recruitment share.
namespace Halvorn {

enum class Recruits { ForSilver, ForIngots };  // the rows of the price table

const SPointMoneyInfo& recruitPrices(Recruits kind);
std::string countdownText(int32_t seconds);  // "01:02:05"

// Asks for heroes, unless there is no room for more.
void recruit(GameNet::Draw kind);

// Free draws come nearer while the player is elsewhere.
void tickRecruits(float dt);

}  // namespace Halvorn
