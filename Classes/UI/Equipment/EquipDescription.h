#pragma once

#include <vector>

#include "Classes/Extern/TextBlock.h"
#include "Classes/GameLogic/GameObject.h"

namespace Halvorn {

// Returns the description of a piece of equipment: who can wear it, and what it gives to the wearer.
//
// `isOfOtherPlayer` tells whether the piece belongs to another player. The details of this player must be in
// Data::g_people.DetailPlayerInfo.
std::vector<Paragraph> describeEquipment(const Data::CEquip& piece, bool isOfOtherPlayer);

}  // namespace Halvorn
