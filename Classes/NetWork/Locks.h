#pragma once

#include <pthread.h>

namespace Halvorn {

// Interface of locks.
class ILock {
 public:
  ILock() = default;
  ILock(const ILock&) = delete;
  ILock& operator=(const ILock&) = delete;
  virtual ~ILock() = default;

  // Waits for the lock and takes it. Returns 1 on success, otherwise 0.
  virtual int lock() = 0;
  virtual void unlock() = 0;
};

// A mutex. It isn't recursive: the thread that has locked it must not lock it again.
class CLightLock : public ILock {
 public:
  CLightLock() { pthread_mutex_init(&mutex_, nullptr); }
  ~CLightLock() override { pthread_mutex_destroy(&mutex_); }

  int lock() override { return pthread_mutex_lock(&mutex_) == 0; }
  void unlock() override { pthread_mutex_unlock(&mutex_); }

 private:
  pthread_mutex_t mutex_;
};

// Locks a lock until the end of the scope. If that fails, the lock isn't unlocked either.
class CAutoLock {
 public:
  explicit CAutoLock(ILock& lock) : lock_(lock), isLocked_(lock.lock()) {}
  ~CAutoLock() {
    if (isLocked_) lock_.unlock();
  }
  CAutoLock(const CAutoLock&) = delete;
  CAutoLock& operator=(const CAutoLock&) = delete;

 private:
  ILock& lock_;
  const bool isLocked_;
};

}  // namespace Halvorn
