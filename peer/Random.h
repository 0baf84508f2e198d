#pragma once

#include <cstdint>
#include <random>
#include <stdexcept>
#include <vector>

namespace peer {

// Draws the random numbers of the game. The same seed always gives the same numbers, so don't use this class for
// secrets such as login keys.
class Random {
 public:
  explicit Random(uint64_t seed) : engine_(seed) {}

  // Returns a number from `low` to `high`, including both.
  int between(int low, int high) { return std::uniform_int_distribution<int>(low, high)(engine_); }

  // Returns true with a probability of `percent` percent.
  bool percentChance(int percent) { return between(1, 100) <= percent; }
  // Returns true with this probability, from 0 to 1.
  bool happens(double probability) { return std::uniform_real_distribution(0.0, 1.0)(engine_) < probability; }

  // Returns a randomly chosen value. Throws if there are none.
  template <typename T>
  const T& oneOf(const std::vector<T>& values) {
    if (values.empty()) throw std::logic_error("there is nothing to choose from");
    const int last = static_cast<int>(values.size()) - 1;
    return values[static_cast<size_t>(between(0, last))];
  }

 private:
  std::mt19937_64 engine_;
};

}  // namespace peer
