#pragma once

#include <functional>

namespace engine {

// What other threads have to say to the main thread. The director runs the queue at the head of every frame, in order.
void runOnMain(std::function<void()> task);

// Runs what is queued now; tasks queued meanwhile wait for the next call.
void drainMainQueue();

}  // namespace engine
