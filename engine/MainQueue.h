#pragma once

#include <functional>

namespace engine {

// Queues a task for the main thread. Any thread may call this. The director runs the tasks at the beginning of the next
// frame, in the order in which they were queued.
void runOnMain(std::function<void()> task);

// Runs all queued tasks. Tasks that are queued meanwhile wait for the next call.
void drainMainQueue();

}  // namespace engine
