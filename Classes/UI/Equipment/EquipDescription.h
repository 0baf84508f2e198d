#pragma once

#include <vector>

#include "Classes/Extern/TextBlock.h"
#include "Classes/GameLogic/GameObject.h"

namespace Halvorn {

// Returns the long text about a piece of equipment: who can wear it, and what it gives to the wearer.
// `isOfOtherPlayer` is true for a piece of the player in Data::g_people.DetailPlayerInfo.
std::vector<Paragraph> describeEquipment(const Data::CEquip& piece, bool isOfOtherPlayer);

}  // namespace Halvorn
