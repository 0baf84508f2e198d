#pragma once

#include <cstdint>
#include <random>
#include <stdexcept>
#include <vector>

namespace peer {

// Chance in the game. The same seed gives the same course of events; nothing secret may come from here.
class Random {
 public:
  explicit Random(uint64_t seed) : engine_(seed) {}

  // Both ends included.
  int between(int low, int high) { return std::uniform_int_distribution<int>(low, high)(engine_); }
  bool chance(int percent) { return between(1, 100) <= percent; }
  bool happens(double share) { return std::uniform_real_distribution(0.0, 1.0)(engine_) < share; }  // of all times
  template <typename T>
  const T& oneOf(const std::vector<T>& values) {
    if (values.empty()) throw std::logic_error("there is nothing to choose from");
    return values[between(0, static_cast<int>(values.size()) - 1)];
  }

 private:
  std::mt19937_64 engine_;
};

}  // namespace peer
