#pragma once

#include <string>

#include "host/Desktop.h"

// Logs the player in without a tap on the login pages. Runs the game until it shows the hub. If the login takes too
// long, gives up, and the player has to log in himself. `account` has the format of Options::account.
void logInAutomatically(const std::string& account, Desktop& desktop);
