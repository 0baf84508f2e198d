/*
 * Collects tasks from any thread for the thread that drains the queue.
 */
#include "engine/MainQueue.h"

#include <mutex>
#include <utility>
#include <vector>

namespace engine {
namespace {
std::mutex mutex;
std::vector<std::function<void()>> queue;
}  // namespace

void runOnMain(std::function<void()> task) {
  const std::scoped_lock lock(mutex);
  queue.push_back(std::move(task));
}

void drainMainQueue() {
  std::vector<std::function<void()>> tasks;
  {
    const std::scoped_lock lock(mutex);
    // Swapping lets the tasks run without the lock, so a task can call runOnMain() without a
    // deadlock.
    tasks.swap(queue);
  }
  for (auto& task : tasks) {
    task();
  }
}

}  // namespace engine
