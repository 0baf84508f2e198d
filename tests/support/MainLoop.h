#pragma once

#include <chrono>
#include <thread>

#include "engine/MainQueue.h"

namespace test {

// Runs the functions that other threads have queued for the main thread, until the condition is true. Returns false if
// it is still false after `timeLimit`.
template <class Condition>
bool runMainUntil(Condition condition, std::chrono::seconds timeLimit = std::chrono::seconds(60)) {
  const auto end = std::chrono::steady_clock::now() + timeLimit;
  for (;;) {
    engine::drainMainQueue();
    if (condition()) return true;
    if (std::chrono::steady_clock::now() > end) return false;
    std::this_thread::sleep_for(std::chrono::microseconds(200));
  }
}

}  // namespace test
