#pragma once

#include <cmath>

#include "engine/Touch.h"

namespace Halvorn {

// Returns the step that a horizontal swipe makes in a row of pages: 1 to the next page for a swipe to the left, and -1
// to the previous page for a swipe to the right. Returns 0 if the touch was no such swipe.
inline int swipe(const engine::Touch& touch) {
  constexpr float kMinDistance = 50;          // points
  constexpr float kMaxVerticalDistance = 50;  // points
  const engine::Point distance = touch.location - touch.start;
  const bool isSwipe = std::abs(distance.x) > kMinDistance && std::abs(distance.y) < kMaxVerticalDistance;
  if (!isSwipe) return 0;

  const bool isToTheLeft = distance.x < 0;
  return isToTheLeft ? 1 : -1;
}

}  // namespace Halvorn
