#pragma once

#include <string>

#include "sdk/Analytics.h"

namespace Halvorn {

// Sends an event to the analytics service. Adds the player's name and level to its details.
void report(const std::string& event, const analytics::Details& details = {});

}  // namespace Halvorn
