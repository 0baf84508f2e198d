#pragma once

#include <cstdint>
#include <vector>

#include "Classes/NetWork/Reader.h"

namespace Halvorn::GameNet {

// Reads a list of unique ids, which begins with its length in one byte. If the body ends earlier, the list is shorter.
std::vector<uint64_t> readUidList(Net::Reader& in);

// Removes the pieces that the player no longer owns from the picked ones (EquipmentState::pSmeltEquip). Called when the
// server has consumed picked pieces. The list isn't just cleared, because the player may have picked other pieces since
// he sent the request.
void unpickMissingPieces();

}  // namespace Halvorn::GameNet
