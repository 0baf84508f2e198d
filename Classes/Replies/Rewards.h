#pragma once

#include <vector>

#include "Classes/GameLogic/Player.h"
#include "Classes/NetWork/Rewards.h"

namespace Halvorn::GameNet {

// These functions give the player an object that he receives in a message: an item, a piece of equipment, a skill or a
// hero. They return false if the object can't be added.
//
// They differ only for items. addReward adds them to the pile with the reward's unique id, which is right for nearly
// all messages. addRewardByItemId adds them to the first pile of the same item, whatever its unique id is. The protocol
// requires this for purchases and for a few other rewards.
bool addReward(const Reward& reward);
bool addRewardByItemId(const Reward& reward);

// Adds an object with addReward, and shows a tip about it. For ingots and silver, only shows a tip, because the server
// sends the new balance in another message.
void addRewardWithTip(const Reward& reward);

// Adds an object with addReward, and lists it in g_player.rewardDrops, which the reward popup shows. Returns false if
// the object can't be added.
bool addRewardToPopup(const Reward& reward);

// Adds all objects of a list with addReward: items, equipment, skills and heroes. Ignores currencies, because the
// server sends their new balances in another message.
void addObjects(const std::vector<Reward>& rewards);

// Adds only the items and the equipment of a list with addReward. Ignores all other rewards, because the server sends
// them in other messages.
void addItemsAndEquipment(const std::vector<Reward>& rewards);
// Reads a list of rewards, which begins with its length in one byte, and adds its items and its equipment.
void addItemsAndEquipment(Net::Reader& in);

// These functions show a tip for each reward. Called if no open screen shows the rewards.
void showRewardTips(const std::vector<Reward>& rewards);
void showRewardTips(const Data::PlayerNumbers::Drops& drops);

}  // namespace Halvorn::GameNet
