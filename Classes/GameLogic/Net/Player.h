#pragma once

#include <span>

#include "Classes/GameLogic/GameObject.h"
#include "Classes/NetWork/Rewards.h"

// What the server tells of the player at any time, in main id 2 beside the login.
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

// What the player sells: equipment and heroes one by one, items by the pile.
struct [[gnu::packed]] Sale {
  Data::EType kind;
  uint64_t uid;
  uint16_t count;
};
bool Send_NGL_SellItem(std::span<const Sale> sales);
bool Send_NGL_Use_Item(uint64_t item, int32_t count);
bool Send_NGL_Extend_Package();  // by ten places

bool SEND_NGL_BuyTiliOrZhanli(uint8_t choice);  // 1 stamina, 2 arena energy

}  // namespace Halvorn::GameNet
