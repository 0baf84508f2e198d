#pragma once

#include <cstdint>

// Whether the player has as much: the one place that compares a price with what he owns.
namespace Halvorn {

bool hasIngots(int64_t price);
bool hasSilver(int64_t price);
// If not, a tip says so: the usual one, or the screen's own.
bool requireIngots(int64_t price, uint32_t tipText = 303);
bool requireSilver(int64_t price, uint32_t tipText = 435);

}  // namespace Halvorn
