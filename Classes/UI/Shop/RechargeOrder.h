#pragma once

#include "Classes/Data/ShopTables.h"

// The purchase of an offer for real money.
namespace Halvorn {

// Returns the price in the currency of this edition, which is dollars or yuan.
float rechargePrice(const SShopRechargeBaseData& offer);

// Buys an offer. Requests an order from the web server, and then passes the order to the publisher's SDK, in which the
// player pays. A popup blocks all touches until the order has arrived. If there is no order, shows a tip.
//
// Neither the web server nor the SDK reports the payment to the client. The game server does, and it sends the player
// what he has bought.
void doGetTransactionCode(const SShopRechargeBaseData& offer);

}  // namespace Halvorn
