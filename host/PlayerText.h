#pragma once

#include <string>

// Returns the player's possessions and progress as a text: one line for each item, piece, skill and hero, and further
// lines for totals such as money. Tours compare such texts to check that nothing is lost between two logins.
std::string describePlayer();
