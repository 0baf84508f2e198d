#pragma once

#include <functional>

namespace engine {

// Queues a task for the main thread. Any thread may call this function. At the beginning of each frame, the director
// runs the queued tasks in their order.
void runOnMain(std::function<void()> task);

// Runs all queued tasks. Tasks that are queued meanwhile wait for the next call.
void drainMainQueue();

}  // namespace engine
