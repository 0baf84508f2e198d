#pragma once

#include <cstddef>

// The hub's red packets: gifts that are released when a player has defeated the wealth god. Each packet has several
// shares, and a player can take one of them. The hub offers the packets one after the other, on two buttons.
namespace Halvorn {

// Starts to offer the packets in `g_player.redPackets`. Also starts the timer that requests new packets some time after
// the last offer. So this function must be called whenever a list of packets has arrived, even if the list is empty.
void startRedPacketOffers();
void stopRedPacketOffers();

// In these functions, `button` is 0 or 1.

// Returns the index of the packet that the button offers, or -1 if it offers none.
int offeredRedPacket(size_t button);
// Requests the player's share of this packet.
void openRedPacket(size_t button);

}  // namespace Halvorn
