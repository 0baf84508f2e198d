#pragma once

#include <chrono>
#include <thread>

#include "engine/MainQueue.h"

namespace test {

// Lets the main thread do what other threads ask of it until the condition holds; false when it never does.
template <class Condition>
bool runMainUntil(Condition holds, std::chrono::seconds patience = std::chrono::seconds(60)) {
  const auto end = std::chrono::steady_clock::now() + patience;
  for (;;) {
    engine::drainMainQueue();
    if (holds()) return true;
    if (std::chrono::steady_clock::now() > end) return false;
    std::this_thread::sleep_for(std::chrono::microseconds(200));
  }
}

}  // namespace test
