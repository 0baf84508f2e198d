#pragma once

#include <pthread.h>

namespace Halvorn {

// Interface of the locks that CAutoLock can lock.
class ILock {
 public:
  ILock() = default;
  ILock(const ILock&) = delete;
  ILock& operator=(const ILock&) = delete;
  virtual ~ILock() = default;

  // Waits until the lock is free and takes it. Returns 1, or 0 if that fails.
  virtual int lock() = 0;
  virtual void unlock() = 0;
};

// A mutex. It isn't recursive: a thread that has locked it must not lock it again.
class CLightLock : public ILock {
 public:
  CLightLock() { pthread_mutex_init(&mutex_, nullptr); }
  ~CLightLock() override { pthread_mutex_destroy(&mutex_); }

  int lock() override { return pthread_mutex_lock(&mutex_) == 0; }
  void unlock() override { pthread_mutex_unlock(&mutex_); }

 private:
  pthread_mutex_t mutex_;
};

// Locks a lock in the constructor and unlocks it in the destructor. If locking fails, the destructor does nothing.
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
