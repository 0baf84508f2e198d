#pragma once

#include <mutex>
#include <utility>

namespace VM {

// A value that any thread can read and replace. Readers get a copy.
template <class T>
class Shared {
 public:
  T get() const {
    const std::scoped_lock lock(mutex_);
    return value_;
  }

  void set(T value) {
    const std::scoped_lock lock(mutex_);
    // After this, the parameter contains the old value. It is destroyed after the mutex is unlocked, so that a slow
    // destructor can't block other threads.
    std::swap(value_, value);
  }

 private:
  mutable std::mutex mutex_;
  T value_;
};

}  // namespace VM
