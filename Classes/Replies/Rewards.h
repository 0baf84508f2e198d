#pragma once

#include <vector>

#include "Classes/GameLogic/Player.h"
#include "Classes/NetWork/Rewards.h"

namespace Halvorn::GameNet {

// Both functions give the player an object that a message contains. They return false if it can't be added.
//
// They differ only for items. addReward adds them to the pile with the reward's unique id. addPurchase adds them to the
// pile of the same item, whatever its unique id is. The protocol decides which function a message needs: addPurchase
// for purchases and some drops, addReward for nearly everything else.
bool addReward(const Reward& reward);
bool addPurchase(const Reward& reward);

// Adds a reward like addReward, and shows a tip about it. An amount of ingots or silver only gets a tip, because the
// server sends the new balance in another message.
void addRewardWithTip(const Reward& reward);

// Adds a reward like addReward, and lists it in g_player.rewardDrops, from where the reward popup takes its content.
// Returns false if the reward can't be added.
bool addRewardToPopup(const Reward& reward);

// Adds the items and the equipment of a list like addReward. Ignores everything else, which the server sends in other
// messages.
void addItemsAndEquipment(const std::vector<Reward>& rewards);
// Reads the list, which begins with its length, and adds its items and its equipment.
void addItemsAndEquipment(Net::Reader& in);

// Shows a tip for each reward. Only needed if no open screen shows the rewards.
void showRewardTips(const std::vector<Reward>& rewards);
void showRewardTips(const Data::PlayerNumbers::Drops& drops);

}  // namespace Halvorn::GameNet
