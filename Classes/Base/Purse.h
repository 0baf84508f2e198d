#pragma once

#include <cstdint>

// Compares prices with the player's money. All screens use these functions for this.
namespace Halvorn {

bool hasIngots(int64_t price);
bool hasSilver(int64_t price);

// Texts of the string table: the player has too few ingots, or too little silver.
inline constexpr uint32_t kTooFewIngots = 303;
inline constexpr uint32_t kTooLittleSilver = 435;

// Return whether the player can pay the price. If he can't, they show a tip with the text `tipText`.
bool requireIngots(int64_t price, uint32_t tipText = kTooFewIngots);
bool requireSilver(int64_t price, uint32_t tipText = kTooLittleSilver);

}  // namespace Halvorn
