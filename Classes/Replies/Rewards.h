#pragma once

#include "Classes/NetWork/Rewards.h"

namespace Halvorn::GameNet {

// Gives the player what a message has brought. The protocol says for each message which pile an item joins: the one
// with its unique id, as nearly everywhere, or the first of the same kind, as with purchases. False for what cannot be
// had.
bool creditByUid(const Reward& reward);
bool creditById(const Reward& reward);

// By unique id, and tells of it in a tip.
void grant(const Reward& reward);
// By unique id, and lists it for the reward popup, which shows all since g_player.rewardDrops was emptied.
bool receive(const Reward& reward);
// By unique id, the items and equipment of a list that begins with its length. The rest comes by messages of its own.
void creditGoods(Net::Reader& in);

}  // namespace Halvorn::GameNet
