#pragma once

#include "engine/Node.h"

namespace Halvorn {

// Sign on a button that something waits behind it.
enum class Marker {
  Glow,      // something new, or something to do
  Shine,     // an offer
  RedPoint,  // something to read or to claim
  New        // a feature that the player hasn't opened yet
};

// Adds a marker to a button, or removes it. Does nothing if `button` is null.
void setMarker(const engine::Ref<engine::Node>& button, Marker marker, bool isShown);
bool hasMarker(const engine::Node& button, Marker marker);

}  // namespace Halvorn
