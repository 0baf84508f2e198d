#pragma once

#include <string>

#include "sdk/Analytics.h"

namespace Halvorn {

// Sends an event to the analytics service, with the player's name and level and these details.
void report(const std::string& event, const analytics::Details& details = {});

}  // namespace Halvorn
