#pragma once

#include <ctime>

// The start of the server's day. No message announces it, so the client concludes it from the list of daily tasks,
// which the server sends at each login and at midnight.
namespace Halvorn::GameNet {

// Returns the time of the server's clock, in seconds since 1970.
std::time_t serverTime();

// Returns whether the server's midnight may have been within the last minute.
bool canBeMidnight();

// Resets the player's counters for today, except those that the server sends at midnight. Updates the open screens.
void beginNewDay();

}  // namespace Halvorn::GameNet
