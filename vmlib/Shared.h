#pragma once

#include <mutex>
#include <utility>

namespace VM {

// A value that one thread may replace while others read it.
template <class T>
class Shared {
 public:
  T get() const {
    const std::scoped_lock lock(mutex_);
    return value_;
  }
  void set(T value) {
    const std::scoped_lock lock(mutex_);
    std::swap(value_, value);
  }

 private:
  mutable std::mutex mutex_;
  T value_;
};

}  // namespace VM
