#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "Classes/GameLogic/GameObject.h"

// Popups that need some of the player's pieces have him pick them in the equipment list: the popups close, the list
// opens, and on "back" the popup is there again. What is picked lies in Data::g_equipment.pSmeltEquip.
namespace Halvorn {

struct Picking {
  enum For : uint8_t { Nothing, Furnace, Feeding, Transform } purpose = Nothing;
  uint64_t target = 0;  // the divine piece that they are for
};

size_t slotsOf(Picking::For purpose);
// What can be picked, in the order of the list.
std::vector<uint64_t> pickable(const Picking& picking);
// As many as there is room for, the plainest first, and none that somebody would miss.
void pickPlainest(const Picking& picking);
bool hasPlainPiece(const Picking& picking);  // that it would take
void pickByButton(const Picking& picking);   // says so where only those are left
void pickEquipment(Picking::For purpose, uint64_t target = 0);
bool isPicking();
void openAgain(const Picking& picking);  // the popup, with what has been picked

// Much was put into it, or somebody who fights, or could join them next, could wear it with profit; of what has been
// enhanced a little, also somebody who rests. All that sells, melts or feeds pieces asks this: nothing goes by itself
// that is missed, and by hand only after a question.
bool isMissed(const Data::CEquip& piece);
// Missed, or of a high quality: it isn't sold without a question either, and the furnace asks until one was melted.
bool isPrecious(const Data::CEquip& piece);
int smeltingPoints(const Data::CEquip& piece);  // that the furnace makes of it
std::string smeltingGain(int points);           // names the bonus that they come with

}  // namespace Halvorn
