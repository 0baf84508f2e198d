#pragma once

#include <string>

#include "Classes/GameLogic/Hero.h"

// Rules about the heroes that the player can use, and about those that can join the lineup.
//
// The partners whom every player has from the start have an index, from 0. Further partners have none.
namespace Halvorn {

// Returns the partner with this index, or null if there is none.
Data::CHero* partner(int index);

// These functions return the reason why the player can't use a hero or a partner yet, as a text for the player. They
// return "" if he can use him.
std::string heroLock(const Data::CHero& hero);
std::string partnerLock(int index);

// Returns whether another hero with the same id is in the lineup. The lineup must never have two such heroes. `filled`
// is the slot that the hero would get, so the hero who leaves this slot doesn't count.
bool hasNamesakeInLineup(const Data::CHero& hero, int filled);

// Returns the first free slot of the lineup if a partner from the reserve can take it. Otherwise returns 0, which is
// the slot of the lead hero.
int placeToFill();

}  // namespace Halvorn
