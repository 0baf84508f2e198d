#pragma once

#include <cstddef>

// The red packets that other players' victories over the god of wealth have released. The hub offers them one after the
// other on two buttons.
namespace Halvorn {

// Begins with the player's packets as they are now, or with none; when all have been offered, new ones are asked for.
void showRedPackets();
void stopRedPackets();

int shownRedPacket(size_t button);  // which of the player's packets the button offers, -1 for none or an opened one
void openRedPacket(size_t button);

}  // namespace Halvorn
