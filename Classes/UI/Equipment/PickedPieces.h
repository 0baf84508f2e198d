#pragma once

#include <cstdint>
#include <vector>

#include "Classes/GameLogic/GameObject.h"

// The pieces of equipment that the player has picked for the open popup: to smelt them, to feed them to a divine piece,
// or to transfer divine attributes to one of them. EquipPicking.h has the functions with which he picks them.
namespace Halvorn {

// Returns the unique ids of the picked pieces. Callers can change the list.
std::vector<uint64_t>& pickedUids();

// Returns the picked pieces, without those that the player no longer owns.
std::vector<const Data::CEquip*> pickedPieces();

// Removes the pieces that the player no longer owns from the list.
void unpickLostPieces();

}  // namespace Halvorn
