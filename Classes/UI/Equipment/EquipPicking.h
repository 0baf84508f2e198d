#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "Classes/GameLogic/GameObject.h"
#include "Classes/GameLogic/State/Equipment.h"

// Popups that need some of the player's pieces have him pick them in the equipment list: the popups close, the list
// opens, and on "back" the popup is there again. What is picked lies in Data::g_equipment.pSmeltEquip.
namespace Halvorn {

using Picking = Data::EquipmentState::Picking;

size_t slotsOf(Picking::For purpose);
// What can be picked, in the order of the list.
std::vector<uint64_t> pickable(const Picking& picking);
void pickEquipment(Picking::For purpose, uint64_t target = 0);
void endPicking();
// The list of equipment and the rank-up page stand in place of another one, to which "back" leads in the end.
int pageBelow(int page);
int tabOver(int page);  // that is lit

bool isPrecious(const Data::CEquip& piece);     // it is neither melted, fed nor sold without a question
int smeltingPoints(const Data::CEquip& piece);  // that the furnace makes of it
std::string smeltingGain(int points);           // names the bonus that they come with

}  // namespace Halvorn
