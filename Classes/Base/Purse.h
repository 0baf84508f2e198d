#pragma once

#include <cstdint>

// Whether the player has as much: the one place that compares a price with what he owns. For screens with tips of their
// own; the others have canPayIngots(price) and canPaySilver(price) among their tools.
namespace Halvorn {

bool hasIngots(int64_t price);
bool hasSilver(int64_t price);
// If not, the tip says so.
bool canPayIngots(int64_t price, uint32_t tipText);
bool canPaySilver(int64_t price, uint32_t tipText);

}  // namespace Halvorn
