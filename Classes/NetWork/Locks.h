#pragma once

#include <pthread.h>

namespace Halvorn {

class ILock {
 public:
  ILock() = default;
  ILock(const ILock&) = delete;
  ILock& operator=(const ILock&) = delete;
  virtual ~ILock() = default;

  virtual int lock() = 0;  // 1 when the lock was taken
  virtual void unlock() = 0;
};

// A plain mutex: who holds it must not take it again.
class CLightLock : public ILock {
 public:
  CLightLock() { pthread_mutex_init(&mutex_, nullptr); }
  ~CLightLock() override { pthread_mutex_destroy(&mutex_); }

  int lock() override { return pthread_mutex_lock(&mutex_) == 0; }
  void unlock() override { pthread_mutex_unlock(&mutex_); }

 private:
  pthread_mutex_t mutex_;
};

// Holds a lock for the length of a scope. What it could not take it does not release.
class CAutoLock {
 public:
  explicit CAutoLock(ILock& lock) : held_(lock.lock() ? &lock : nullptr) {}
  ~CAutoLock() {
    if (held_) held_->unlock();
  }
  CAutoLock(const CAutoLock&) = delete;
  CAutoLock& operator=(const CAutoLock&) = delete;

 private:
  ILock* held_;
};

}  // namespace Halvorn
