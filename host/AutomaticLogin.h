#pragma once

#include <string>

#include "host/Desktop.h"

// Runs the game until the player is in the hub, without a tap on the login pages. `account` is that of Options. If the
// login takes too long, returns anyway, and the player can go on by hand.
void logInAutomatically(const std::string& account, Desktop& desktop);
