#pragma once

#include <string>

// Checks before battles and sweeps whether the bag has room for the equipment that they bring. The server sells the
// pieces that don't fit.
namespace Halvorn {

// Returns whether the bag has room for at least one piece of equipment. If it is full, shows a tip.
bool requireRoomForDrops();

// Returns a warning if several victories in a mission will probably bring more equipment than the bag has room for.
// Returns an empty text if there is enough room.
std::string lackOfRoom(int mission, int victories);

}  // namespace Halvorn
