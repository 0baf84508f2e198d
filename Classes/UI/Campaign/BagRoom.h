#pragma once

#include <string>

// These functions check whether the bag has room for the equipment that a battle or a sweep will bring. The server
// sells the pieces that don't fit into the bag.
namespace Halvorn {

// Returns whether the bag has room for at least one piece of equipment. If it is full, shows a tip.
bool requireRoomForDrops();

// Returns a warning for the player if the bag probably has too little room for the equipment from several victories in
// a mission. Returns an empty text if there is enough room.
std::string formatRoomWarning(int missionId, int victories);

}  // namespace Halvorn
