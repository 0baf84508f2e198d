#pragma once

#include <concepts>
#include <cstddef>
#include <utility>

namespace engine {

// Base class of all objects that are shared by reference counting. Only the main thread may use these objects, because
// the count isn't synchronised.
//
// Create them with make(). An object is deleted together with the last Ref to it. A plain pointer doesn't keep it
// alive.
class Object {
 public:
  Object() noexcept;
  Object(const Object&) = delete;
  Object& operator=(const Object&) = delete;
  virtual ~Object();

  void retain() noexcept { ++references_; }
  void release() noexcept {
    --references_;
    if (references_ == 0) delete this;
  }
  int references() const noexcept { return references_; }

  // Returns the number of all objects that exist. Tests use it to find leaks.
  static int livingCount() noexcept;

 private:
  // These classes store plain pointers to objects. They set `wasRegistered_`, so that the destructor of the object
  // removes these pointers.
  friend class Scheduler;
  friend class ActionManager;
  friend class TouchDispatcher;
  friend class KeyDispatcher;
  friend class Notifications;

  int references_ = 0;
  bool wasRegistered_ = false;
};

// A counted reference to an object, or null.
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
    // The object's destructor may read this reference, so the reference becomes null before the release.
    T* const object = std::exchange(object_, nullptr);
    if (object) object->release();
  }

  // Gives up the reference without releasing it. The caller must release the returned object.
  [[nodiscard]] T* detach() noexcept { return std::exchange(object_, nullptr); }

  T* get() const noexcept { return object_; }
  T* operator->() const noexcept { return object_; }
  T& operator*() const noexcept { return *object_; }
  explicit operator bool() const noexcept { return object_ != nullptr; }

  template <class U>
  bool operator==(const Ref<U>& other) const noexcept {
    return object_ == other.get();
  }
  bool operator==(const T* other) const noexcept { return object_ == other; }

 private:
  T* object_ = nullptr;
};

// Creates an object, and passes the arguments to its constructor.
template <class T, class... Arguments>
Ref<T> make(Arguments&&... arguments) {
  return Ref<T>(new T(std::forward<Arguments>(arguments)...));
}

// Returns the object as a U, or null if it isn't one.
template <class U, class T>
Ref<U> cast(const Ref<T>& object) {
  return Ref<U>(dynamic_cast<U*>(object.get()));
}

}  // namespace engine
