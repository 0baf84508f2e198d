#pragma once

#include <string>

// What the player owns and is, one thing a line: tours compare it from login to login.
std::string describePlayer();
