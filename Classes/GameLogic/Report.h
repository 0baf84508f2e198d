#pragma once

#include <string>

#include "sdk/Analytics.h"

namespace Halvorn {

// Tells the statistics of an event, with the player's name and level.
void report(const std::string& event, const analytics::Details& more = {});

}  // namespace Halvorn
