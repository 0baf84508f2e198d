#pragma once

#include "engine/Node.h"

namespace Halvorn {

// A pulsing red point on a button: something there waits for the player.
void setMarker(const engine::Ref<engine::Node>& button, bool shown);

}  // namespace Halvorn
