#pragma once

#include <string>

#include "Classes/GameLogic/Hero.h"

// Rules about which heroes the player can use, and which of them can join the lineup.
//
// Every player has the same partners from the start, but can't use all of them yet. These partners have an index,
// counted from 0. Partners that the player gets later have none.
namespace Halvorn {

// Returns the partner with this index, or null if there is none.
Data::CHero* findPartner(int index);

// These functions return the reason why the player can't use a hero or a partner yet, as a text for the player. They
// return "" if he can use him.
std::string heroLockReason(const Data::CHero& hero);
std::string partnerLockReason(int index);

// Returns whether the lineup has a duplicate of the hero, which is another hero with the same id. If so, the hero can't
// join it. `newSlot` is the slot that he would get. The hero who is there now would leave it, so he doesn't count.
bool hasDuplicateInLineup(const Data::CHero& hero, int newSlot);

// Returns the first free slot of the lineup if a partner from the reserve can take it, else 0. Slot 0 is never free,
// because the lead hero has it.
int fillableSlot();

}  // namespace Halvorn
