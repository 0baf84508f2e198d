#pragma once

#include <cstdint>

// Comparisons of a price with the player's money. All screens use these functions.
namespace Halvorn {

bool hasIngots(int64_t price);
bool hasSilver(int64_t price);

// Return whether the player can pay the price. If he can't, they show a tip: text `tipText`, by default a general one.
bool requireIngots(int64_t price, uint32_t tipText = 303);
bool requireSilver(int64_t price, uint32_t tipText = 435);

}  // namespace Halvorn
