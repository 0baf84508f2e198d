#pragma once

#include "Classes/NetWork/Rewards.h"

namespace Halvorn::GameNet {

// Gives the player what a message has brought, and tells of it.
void grant(const Reward& reward);
// The same without a word, where the reply says one for all of them, or a popup shows them. False for what cannot be
// had.
bool credit(const Reward& reward);
// Also lists it for the reward popup, which shows all since g_player.rewardDrops was emptied.
bool receive(const Reward& reward);
// Of a list that begins with its length, the items and equipment. The rest comes by messages of its own.
void creditGoods(Net::Reader& in);

}  // namespace Halvorn::GameNet
