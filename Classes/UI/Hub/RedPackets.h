#pragma once

#include <cstddef>

// The hub's red packets: gifts that are released when a player has defeated the wealth god. Each packet has several
// shares, and a player can take one of them. The hub offers the packets one after the other, on two buttons.
namespace Halvorn {

// Offers the packets in `g_player.redPackets` one after the other. Some time after the last offer, requests new
// packets. Must be called whenever a list of packets has arrived, even an empty one, because no further request would
// follow otherwise.
void startRedPacketOffers();
void stopRedPacketOffers();

// Returns the index of the packet that the button offers, or -1 if it offers none. `button` is 0 or 1.
int offeredRedPacket(size_t button);
// Requests a share of the packet that the button offers. If the player can't take another share today, shows a tip.
void openRedPacket(size_t button);

}  // namespace Halvorn
