#pragma once

#include "Classes/GameLogic/Player.h"
#include "Classes/NetWork/Reader.h"

namespace Halvorn::GameNet {

// The reply of every shop of this kind: one of the goods, of which so many are left; or all, and so many things have
// come.
void readPurchase(Net::Reader& in, Data::CPlayer::ShopGoods& goods, uint32_t tipText);

}  // namespace Halvorn::GameNet
