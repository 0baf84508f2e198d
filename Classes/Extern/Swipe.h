#pragma once

#include <cmath>

#include "engine/Touch.h"

namespace Halvorn {

// Returns the number of pages by which a touch turns a row of pages. This is 1 for a swipe to the left, which shows the
// next page, -1 for a swipe to the right, and 0 if the touch was no horizontal swipe.
inline int swipeStep(const engine::Touch& touch) {
  constexpr float kMinDistance = 50;          // points
  constexpr float kMaxVerticalDistance = 50;  // points
  const engine::Point distance = touch.location - touch.start;
  const bool isSwipe = std::abs(distance.x) > kMinDistance && std::abs(distance.y) < kMaxVerticalDistance;
  if (!isSwipe) return 0;

  const bool isToTheLeft = distance.x < 0;
  return isToTheLeft ? 1 : -1;
}

}  // namespace Halvorn
