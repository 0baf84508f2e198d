#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/Ref.h"

namespace engine {

// What tells one timer of an object from another: a name, or the method it calls.
class TimerKey {
 public:
  TimerKey(const char* name) : bytes_(name) {}
  TimerKey(std::string name) : bytes_(std::move(name)) {}
  template <class T>
  TimerKey(void (T::*method)(float)) : bytes_(reinterpret_cast<const char*>(&method), sizeof method) {}

  auto operator<=>(const TimerKey&) const = default;

 private:
  std::string bytes_;
};

constexpr int kForever = 0;

// How a timer runs. An interval of 0 is every frame; the callback gets the time since its last call.
struct Timing {
  float interval = 0;
  int times = kForever;  // calls in all
  float delay = 0;       // before the first interval begins
};

// Runs the timers of all objects. An object that dies takes its timers with it; it is kept alive during its own
// callback. Scheduling a key that is pending changes its interval and leaves one timer, which keeps its elapsed time.
class Scheduler {
 public:
  using Callback = std::function<void(float elapsed)>;

  void schedule(Object* target, const TimerKey& key, Callback callback, Timing timing = {});
  void unschedule(Object* target, const TimerKey& key);
  bool isScheduled(const Object* target, const TimerKey& key) const;

  // Called every frame ahead of all timers, smaller priorities first.
  void scheduleUpdate(Object* target, int priority, Callback callback);
  void unscheduleUpdate(Object* target);

  void unscheduleAll(Object* target);
  void pause(Object* target);
  void resume(Object* target);

  void step(float dt);

 private:
  struct Timer {
    TimerKey key;
    Callback callback;
    Timing timing;
    float elapsed = 0;
    int calls = 0;
    bool removed = false;
  };
  struct Target;
  struct Update {
    Object* object;  // none once it is off
    const Target* target;
    int priority;
    Callback callback;
  };
  struct Target {
    std::vector<std::shared_ptr<Timer>> timers;
    std::shared_ptr<Update> update;
    bool paused = false, hasPlace = false;  // a place in the order
  };
  friend class Object;

  Target& target(Object* object);
  void run(Object* object, Timer& timer, float dt);

  std::map<const Object*, Target> targets_;
  std::vector<Object*> order_;                    // of the first timer of each: timers run in it
  std::vector<std::shared_ptr<Update>> updates_;  // by priority, then by arrival
};

}  // namespace engine
