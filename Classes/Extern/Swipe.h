#pragma once

#include <cmath>

#include "engine/Touch.h"

namespace Halvorn {

// Where a lifted finger wants to go in a row: 1 to the next one, -1 to the one before, 0 if it has not swiped.
inline int swipe(const engine::Touch& touch) {
  constexpr float kLeast = 50;
  const engine::Point way = touch.location - touch.start;
  if (std::abs(way.y) >= kLeast || std::abs(way.x) <= kLeast) return 0;
  return way.x > 0 ? -1 : 1;
}

}  // namespace Halvorn
