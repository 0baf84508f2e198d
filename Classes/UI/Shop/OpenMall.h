#pragma once

// Functions that lead the player to the mall from other screens.
namespace Halvorn {

// Opens the mall, and above it the popup for recharges.
void openRechargeInMall();
// Opens the mall at the tab with its goods, whichever tab the player has used last.
void openMallGoods();

// Returns whether the mall sells the item at the moment. As long as the client hasn't received the mall's goods,
// returns true, because the item may be one of them.
bool isItemInMall(int itemId);

// These functions tell the player that he has too few ingots or too little silver. They ask whether he wants to get
// more: ingots by a recharge, silver from the money tree in the mall.
void askToRecharge();
void askToShakeMoneyTree();

}  // namespace Halvorn
