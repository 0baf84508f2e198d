#pragma once

#include "Classes/NetWork/Rewards.h"

// What the server tells of the player at any time, in main id 2 beside the login.
namespace Halvorn::GameNet {

// Gives the player what a message has brought, and tells of it.
void grant(const Reward& reward);

bool SEND_NGL_BuyTiliOrZhanli(uint8_t choice);  // 1 stamina, 2 arena energy

}  // namespace Halvorn::GameNet
