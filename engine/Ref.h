#pragma once

#include <concepts>
#include <cstddef>
#include <utility>

namespace engine {

// Base of everything that is shared by counting references. All counting happens on the main thread.
//
// An object is born with count 0 and belongs to the first Ref that takes it, so a factory is simply
//   return Ref(new Sprite(texture));
// Raw pointers look at an object and never keep it alive.
class Object {
 public:
  Object() = default;
  Object(const Object&) = delete;
  Object& operator=(const Object&) = delete;
  virtual ~Object();

  void retain() noexcept { ++references_; }
  void release() noexcept {
    if (--references_ == 0) delete this;
  }
  int references() const noexcept { return references_; }

  // Number of living objects, for tests that look for leaks.
  static int living() noexcept;

 private:
  friend class Scheduler;
  friend class ActionManager;
  friend class TouchDispatcher;
  friend class KeyDispatcher;
  friend class Notifications;

  int references_ = 0;
  // Set by every dispatcher that holds a plain pointer to this object; the destructor then signs it off everywhere.
  bool registered_ = false;

 protected:
  // Counts itself here, so that a forgotten reference shows in living().
  struct Census {
    Census() noexcept;
    ~Census();
  } census_;
};

template <class T>
class Ref {
 public:
  Ref() = default;
  Ref(std::nullptr_t) {}
  explicit Ref(T* object) : object_(object) {
    if (object_) object_->retain();
  }
  Ref(const Ref& other) : Ref(other.object_) {}
  Ref(Ref&& other) noexcept : object_(std::exchange(other.object_, nullptr)) {}
  template <std::derived_from<T> U>
  Ref(const Ref<U>& other) : Ref(other.get()) {}
  template <std::derived_from<T> U>
  Ref(Ref<U>&& other) noexcept : object_(other.detach()) {}
  ~Ref() { reset(); }

  Ref& operator=(Ref other) noexcept {
    std::swap(object_, other.object_);
    return *this;
  }
  void reset() noexcept {
    // Emptied first: the object's destructor may look at the place that held it.
    if (T* old = std::exchange(object_, nullptr)) old->release();
  }

  T* get() const noexcept { return object_; }
  T* operator->() const noexcept { return object_; }
  T& operator*() const noexcept { return *object_; }
  explicit operator bool() const noexcept { return object_ != nullptr; }
  template <class U>
  bool operator==(const Ref<U>& other) const noexcept {
    return object_ == other.get();
  }
  bool operator==(const T* other) const noexcept { return object_ == other; }

  // Hands the reference over to the caller, who must release it.
  [[nodiscard]] T* detach() noexcept { return std::exchange(object_, nullptr); }

 private:
  T* object_ = nullptr;
};

template <class T, class... Arguments>
Ref<T> make(Arguments&&... arguments) {
  return Ref<T>(new T(std::forward<Arguments>(arguments)...));
}

// The object as a U, or none when it is of another class.
template <class U, class T>
Ref<U> cast(const Ref<T>& object) {
  return Ref<U>(dynamic_cast<U*>(object.get()));
}

}  // namespace engine
