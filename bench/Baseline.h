#pragma once

#include <cstdio>

// Compares a time of the game with its *baseline*: the time for the least work that can have the same result. The
// benchmark measures both in the same run, so that the speed of the machine hardly changes their ratio.
//
// Prints both times and their ratio, after a description of the measured work. Returns whether the ratio is at most
// `highestRatio`.
inline bool checkRatio(double highestRatio, const char* work, double milliseconds, double baselineMilliseconds) {
  const double ratio = milliseconds / baselineMilliseconds;
  std::printf("%s: %.3f ms, baseline %.3f ms, ratio %.2f (at most %.1f)\n", work, milliseconds, baselineMilliseconds,
              ratio, highestRatio);
  return ratio <= highestRatio;
}
