#pragma once

#include <cstddef>

#include "Classes/GameLogic/Hero.h"

// The player's equipment as a whole.
namespace Halvorn::Data {

constexpr int kPlacesPerExpansion = 10;
size_t gearPlaces();  // in the bag; what is worn needs one, too
bool hasGearPlace();

// Whether the hero could wear the piece, which nobody does, and would be better off.
bool isBetterFor(const CHero& hero, const CEquip& piece);
bool hasBetterFor(const CHero& hero, uint8_t kind);

}  // namespace Halvorn::Data
