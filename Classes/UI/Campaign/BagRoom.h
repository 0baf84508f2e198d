#pragma once

#include <string>

// Functions that check whether the player's bag has room for the equipment from a battle or a sweep. The server sells
// all pieces for which there is no room.
namespace Halvorn {

// Returns whether the bag has room for at least one piece of equipment. If it is full, shows a tip.
bool requireRoomForDrops();

// Returns a warning for the player if the bag probably has too little room for the equipment from several victories in
// a mission. Returns an empty text if there is enough room.
std::string formatRoomWarning(int missionId, int victories);

}  // namespace Halvorn
