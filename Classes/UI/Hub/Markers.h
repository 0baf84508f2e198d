#pragma once

#include "engine/Node.h"

namespace Halvorn {

// How a button says that something waits behind it.
enum class Marker {
  Glow,      // something new, or to be done
  Shine,     // an offer
  RedPoint,  // something to be read or claimed
  New        // a feature that has just opened
};

void setMarker(const engine::Ref<engine::Node>& button, Marker marker, bool shown);
bool hasMarker(const engine::Node& button, Marker marker);

}  // namespace Halvorn
