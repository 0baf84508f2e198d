#include "engine/Scheduler.h"

#include <algorithm>
#include <utility>

namespace engine {

Scheduler::Target& Scheduler::target(Object* object) {
  object->registered_ = true;
  return targets_[object];
}

void Scheduler::schedule(Object* object, const TimerKey& key, Callback callback, Timing timing) {
  Target& target = this->target(object);
  for (const auto& timer : target.timers) {
    if (timer->key != key || timer->removed) continue;
    timer->timing.interval = timing.interval;
    return;
  }
  if (!std::exchange(target.hasPlace, true)) order_.push_back(object);
  target.timers.push_back(
      std::make_shared<Timer>(Timer{.key = key, .callback = std::move(callback), .timing = timing}));
}

void Scheduler::unschedule(Object* object, const TimerKey& key) {
  const auto found = targets_.find(object);
  if (found == targets_.end()) return;
  std::erase_if(found->second.timers, [&](const auto& timer) {
    if (timer->key != key) return false;
    return timer->removed = true;
  });
}

bool Scheduler::isScheduled(const Object* object, const TimerKey& key) const {
  const auto found = targets_.find(object);
  return found != targets_.end() &&
         std::ranges::any_of(found->second.timers, [&](const auto& timer) { return timer->key == key; });
}

void Scheduler::scheduleUpdate(Object* object, int priority, Callback callback) {
  unscheduleUpdate(object);
  Target& target = this->target(object);
  auto update = std::make_shared<Update>(Update{object, &target, priority, std::move(callback)});
  target.update = update;
  const auto place = std::ranges::upper_bound(updates_, priority, {}, [](const auto& u) { return u->priority; });
  updates_.insert(place, std::move(update));
}

void Scheduler::unscheduleUpdate(Object* object) {
  const auto found = targets_.find(object);
  if (found == targets_.end() || !found->second.update) return;
  found->second.update->object = nullptr;
  std::erase(updates_, found->second.update);
  found->second.update.reset();
}

void Scheduler::unscheduleAll(Object* object) {
  unscheduleUpdate(object);
  const auto found = targets_.find(object);
  if (found == targets_.end()) return;
  for (const auto& timer : found->second.timers) {
    timer->removed = true;
  }
  targets_.erase(found);
  std::erase(order_, object);
}

void Scheduler::pause(Object* object) {
  if (const auto found = targets_.find(object); found != targets_.end()) found->second.paused = true;
}

void Scheduler::resume(Object* object) {
  if (const auto found = targets_.find(object); found != targets_.end()) found->second.paused = false;
}

void Scheduler::run(Object* object, Timer& timer, float dt) {
  const Timing& timing = timer.timing;
  timer.elapsed += dt;
  if (timing.delay > 0) {
    if (timer.elapsed < timing.delay) return;
    timer.elapsed -= timing.delay;
    timer.timing.delay = 0;
    // A single late call is due now, whatever its interval.
    if (timing.times == 1) timer.elapsed = std::max(timer.elapsed, timing.interval);
  }
  while (!timer.removed && timer.elapsed >= timing.interval) {
    const float passed = timing.interval > 0 ? timing.interval : timer.elapsed;
    timer.elapsed -= passed;
    const bool last = timing.times != kForever && ++timer.calls >= timing.times;
    // Taken off first, so that the callback can schedule the same key anew.
    const auto callback = last ? std::move(timer.callback) : timer.callback;
    if (last) unschedule(object, timer.key);
    callback(passed);
    if (timing.interval <= 0) return;
  }
}

void Scheduler::step(float dt) {
  // The lists are walked as copies: callbacks add and remove what they like, and what they add runs from the next
  // frame.
  for (const auto updates = updates_; const auto& update : updates) {
    if (!update->object || update->target->paused) continue;
    const Ref<Object> held(update->object);
    update->callback(dt);
  }
  for (const auto order = order_; Object * object : order) {
    const auto found = targets_.find(object);
    if (found == targets_.end() || found->second.paused) continue;
    const Ref<Object> held(object);
    for (const auto timers = found->second.timers; const auto& timer : timers) {
      if (!timer->removed) run(object, *timer, dt);
    }
  }
}

}  // namespace engine
