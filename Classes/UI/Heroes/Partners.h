#pragma once

#include <optional>
#include <string>

#include "Classes/GameLogic/Hero.h"

// Rules about which heroes the player can use, and which of them can join the lineup.
//
// Every player owns the same partners from the start. Some of them are locked until his level or VIP level is high
// enough. These partners have an index, counted from 0. Partners that the player gets later have none.
namespace Halvorn {

// Returns the partner with this index, or null if there is none.
Data::CHero* findPartner(int index);

// These functions return the reason why a hero or a partner is locked, as a text for the player. They return "" if the
// player can use him.
std::string heroLockReason(const Data::CHero& hero);
std::string partnerLockReason(int index);

// Returns whether the lineup has a duplicate of the hero, which is another hero with the same id. The hero then can't
// join the lineup. `newSlot` is the slot that he would get. The hero who is there now would leave the lineup, so he
// doesn't count.
bool hasDuplicateInLineup(const Data::CHero& hero, int newSlot);

// Returns the first free slot of the lineup if a partner from the reserve can take it. Otherwise returns nothing.
std::optional<int> findFillableSlot();

}  // namespace Halvorn
