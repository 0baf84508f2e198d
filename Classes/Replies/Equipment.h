#pragma once

#include <cstdint>
#include <vector>

#include "Classes/NetWork/Reader.h"

namespace Halvorn::GameNet {

// Reads a list of unique ids, which begins with its length in one byte. If the body ends earlier, the list is shorter.
std::vector<uint64_t> readUidList(Net::Reader& in);

// Removes the pieces that the player no longer owns from EquipmentState::pSmeltEquip, the list of picked pieces. Called
// when the server has consumed picked pieces. Keeps all others, because the player may have picked them after he sent
// the request.
void unpickMissingPieces();

}  // namespace Halvorn::GameNet
