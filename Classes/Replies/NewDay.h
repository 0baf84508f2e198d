#pragma once

#include <ctime>

// The start of a new day. No message announces it, but the server sends the list of daily tasks at midnight. The
// handler of this list (in Tasks.cpp) uses the functions below.
namespace Halvorn::GameNet {

// Returns the time of the server's clock, in seconds since 1970.
std::time_t serverTime();

// Returns whether a new day may have begun on the server less than a minute ago. The client can't be sure, because it
// doesn't know the server's time zone.
bool canBeMidnight();

// Resets the player's counters of the day, except those that the server sends at midnight. Then updates the open
// screens.
void beginNewDay();

}  // namespace Halvorn::GameNet
