#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/Ref.h"

namespace engine {

// Identifies one of an object's timers, by a name or by the method that the timer calls.
class TimerKey {
 public:
  TimerKey(const char* name) : bytes_(name) {}
  TimerKey(std::string name) : bytes_(std::move(name)) {}
  template <class T>
  TimerKey(void (T::*method)(float)) : bytes_(reinterpret_cast<const char*>(&method), sizeof method) {}

  auto operator<=>(const TimerKey&) const = default;

 private:
  std::string bytes_;  // name, or bytes of method pointer
};

// Number of times for a timer or an action that repeats without end.
constexpr int kForever = 0;

// Determines when and how often a timer calls its callback.
struct Timing {
  float interval = 0;    // seconds; 0 for every frame
  int times = kForever;  // number of calls
  // Seconds before the first interval begins. So the first call comes after the delay plus one interval. Exception: if
  // `times` is 1, the only call comes right after the delay.
  float delay = 0;
};

// Runs the timers of all objects. The timers of a destroyed object are removed. While a callback runs, its object stays
// alive.
class Scheduler {
 public:
  // Receives the seconds since its last call.
  using Callback = std::function<void(float elapsed)>;

  // Adds a timer. If the object already has a timer with this key, only changes the interval of that timer: the old
  // callback and the elapsed time remain.
  void schedule(Object* object, const TimerKey& key, Callback callback, Timing timing = {});
  void unschedule(Object* object, const TimerKey& key);
  bool isScheduled(const Object* object, const TimerKey& key) const;

  // Sets the object's *update callback*. It is called every frame, before all timers. Callbacks with a smaller priority
  // are called first.
  void scheduleUpdate(Object* object, int priority, Callback callback);
  void unscheduleUpdate(Object* object);

  // These functions affect the object's timers and its update callback.
  void unscheduleAll(Object* object);
  void pause(Object* object);
  void resume(Object* object);

  // Advances all timers by `dt` seconds.
  void step(float dt);

 private:
  struct Timer {
    TimerKey key;
    Callback callback;
    Timing timing;
    float elapsed = 0;  // seconds since last call
    int calls = 0;
    bool isRemoved = false;
  };
  struct Entry;
  struct Update {
    Object* object;  // null after unscheduleUpdate()
    const Entry* entry;
    int priority;
    Callback callback;
  };
  // Everything that is scheduled for one object.
  struct Entry {
    std::vector<std::shared_ptr<Timer>> timers;
    std::shared_ptr<Update> update;
    bool isPaused = false;
    bool isInTimerOrder = false;
  };

  Entry& findOrAddEntry(Object* object);
  void advance(Object* object, Timer& timer, float dt);
  void call(Object* object, Timer& timer, float elapsed);

  std::map<const Object*, Entry> entries_;
  // The objects with timers, in the order in which each of them received its first timer.
  std::vector<Object*> timerOrder_;
  std::vector<std::shared_ptr<Update>> updates_;  // sorted by priority, then by age
};

}  // namespace engine
