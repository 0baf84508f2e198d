#pragma once

#include <cstdio>

// Prints how long something takes, in milliseconds, against the floor of the same run; false when that is too long.
inline bool keepsTo(double allowed, const char* what, double taken, double floor) {
  const double ratio = taken / floor;
  std::printf("%s: %.3f ms, floor %.3f ms, ratio %.2f (at most %.1f)\n", what, taken, floor, ratio, allowed);
  return ratio <= allowed;
}
