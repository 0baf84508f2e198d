#pragma once

#include <vector>

#include "Classes/GameLogic/Player.h"
#include "Classes/NetWork/Rewards.h"

namespace Halvorn::GameNet {

// Gives the player what a message has brought. The protocol says for each message which pile an item joins: the one
// with its unique id, as nearly everywhere, or the first of the same kind, as with purchases. False for what cannot be
// had.
bool addReward(const Reward& reward);
bool addPurchase(const Reward& reward);

// By unique id, and tells of it in a tip.
void addRewardWithTip(const Reward& reward);
// By unique id, and lists it for the reward popup, which shows all since g_player.rewardDrops was emptied.
bool addRewardToPopup(const Reward& reward);
// By unique id, the items and equipment of a list. The rest comes by messages of its own.
void addItemsAndEquipment(const std::vector<Reward>& rewards);
void addItemsAndEquipment(Net::Reader& in);  // the list begins with its length

// What has come while no screen shows it, a tip each.
void showRewardTips(const std::vector<Reward>& rewards);
void showRewardTips(const Data::PlayerNumbers::Drops& drops);

}  // namespace Halvorn::GameNet
