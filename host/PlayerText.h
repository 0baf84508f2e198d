#pragma once

#include <string>

// Returns a text that lists what the player owns and how far he has got: a line for each object, and a few for the
// rest. Tours compare these texts to check that nothing is lost between two logins.
std::string describePlayer();
