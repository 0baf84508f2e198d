#pragma once

#include <cstdint>
#include <vector>

#include "Classes/GameLogic/GameObject.h"

// The pieces of equipment that the player has picked for a popup: to smelt them, to feed them to a divine piece, or to
// transfer divine attributes to one of them. There is one list for these three popups, and each popup empties it when
// it is created. EquipPicking.h has the functions that pick pieces.
namespace Halvorn {

// Returns the list with the unique ids of the picked pieces, so that callers can read and change it.
std::vector<uint64_t>& pickedUids();

// Returns the picked pieces that the player still owns.
std::vector<const Data::CEquip*> pickedPieces();

// Removes the pieces that the player no longer owns from the list of picked pieces.
void unpickLostPieces();

}  // namespace Halvorn
