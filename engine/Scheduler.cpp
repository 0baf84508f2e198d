#include "engine/Scheduler.h"

#include <algorithm>
#include <utility>

namespace engine {

Scheduler::Entry& Scheduler::findOrAddEntry(Object* object) {
  object->wasRegistered_ = true;
  return entries_[object];
}

void Scheduler::schedule(Object* object, const TimerKey& key, Callback callback, Timing timing) {
  Entry& entry = findOrAddEntry(object);
  for (const auto& timer : entry.timers) {
    if (timer->key == key && !timer->isRemoved) {
      timer->timing.interval = timing.interval;
      return;
    }
  }

  if (!entry.isInTimerOrder) {
    entry.isInTimerOrder = true;
    timerOrder_.push_back(object);
  }
  entry.timers.push_back(std::make_shared<Timer>(Timer{.key = key, .callback = std::move(callback), .timing = timing}));
}

void Scheduler::unschedule(Object* object, const TimerKey& key) {
  const auto found = entries_.find(object);
  if (found == entries_.end()) return;

  std::erase_if(found->second.timers, [&](const auto& timer) {
    if (timer->key != key) return false;
    timer->isRemoved = true;  // makes step() skip the timer
    return true;
  });
}

bool Scheduler::isScheduled(const Object* object, const TimerKey& key) const {
  const auto found = entries_.find(object);
  if (found == entries_.end()) return false;
  return std::ranges::any_of(found->second.timers, [&](const auto& timer) { return timer->key == key; });
}

void Scheduler::scheduleUpdate(Object* object, int priority, Callback callback) {
  unscheduleUpdate(object);

  Entry& entry = findOrAddEntry(object);
  entry.update = std::make_shared<Update>(Update{object, &entry, priority, std::move(callback)});
  const auto position =
      std::ranges::upper_bound(updates_, priority, {}, [](const auto& update) { return update->priority; });
  updates_.insert(position, entry.update);
}

void Scheduler::unscheduleUpdate(Object* object) {
  const auto found = entries_.find(object);
  if (found == entries_.end() || !found->second.update) return;

  std::shared_ptr<Update>& update = found->second.update;
  update->object = nullptr;  // makes step() skip the update
  std::erase(updates_, update);
  update.reset();
}

void Scheduler::unscheduleAll(Object* object) {
  unscheduleUpdate(object);

  const auto found = entries_.find(object);
  if (found == entries_.end()) return;
  for (const auto& timer : found->second.timers) {
    timer->isRemoved = true;
  }
  entries_.erase(found);
  std::erase(timerOrder_, object);
}

void Scheduler::pause(Object* object) {
  const auto found = entries_.find(object);
  if (found != entries_.end()) found->second.isPaused = true;
}

void Scheduler::resume(Object* object) {
  const auto found = entries_.find(object);
  if (found != entries_.end()) found->second.isPaused = false;
}

void Scheduler::step(float dt) {
  // Callbacks can change the lists, so these loops use copies.
  for (const auto updates = updates_; const auto& update : updates) {
    if (!update->object || update->entry->isPaused) continue;
    const Ref<Object> keepsAlive(update->object);
    update->callback(dt);
  }

  for (const auto objects = timerOrder_; Object* const object : objects) {
    const auto found = entries_.find(object);
    if (found == entries_.end() || found->second.isPaused) continue;

    const Ref<Object> keepsAlive(object);
    for (const auto timers = found->second.timers; const auto& timer : timers) {
      if (!timer->isRemoved) advance(object, *timer, dt);
    }
  }
}

// Advances the timer by `dt` seconds, and calls its callback as often as it is due.
void Scheduler::advance(Object* object, Timer& timer, float dt) {
  timer.elapsed += dt;

  Timing& timing = timer.timing;
  if (timing.delay > 0) {
    if (timer.elapsed < timing.delay) return;
    timer.elapsed -= timing.delay;
    timing.delay = 0;

    // A single call comes right after the delay. So the interval counts as over.
    if (timing.times == 1) timer.elapsed = std::max(timer.elapsed, timing.interval);
  }

  const bool isCalledEveryFrame = timing.interval <= 0;
  if (isCalledEveryFrame) {
    const float elapsed = std::exchange(timer.elapsed, 0.0f);
    call(object, timer, elapsed);
    return;
  }

  // The callback can remove the timer, or change its interval. With an interval of 0, the next call is in the next
  // frame.
  while (!timer.isRemoved && timing.interval > 0 && timer.elapsed >= timing.interval) {
    const float elapsed = timing.interval;
    timer.elapsed -= elapsed;
    call(object, timer, elapsed);
  }
}

// Calls the timer's callback. Removes the timer if this is its last call.
void Scheduler::call(Object* object, Timer& timer, float elapsed) {
  const bool isEndless = timer.timing.times == kForever;
  if (!isEndless) ++timer.calls;

  const bool isLastCall = !isEndless && timer.calls >= timer.timing.times;
  if (!isLastCall) {
    timer.callback(elapsed);
    return;
  }

  // The timer is removed before the call, so that the callback can schedule a new timer with the same key.
  const Callback callback = std::move(timer.callback);
  unschedule(object, timer.key);
  callback(elapsed);
}

}  // namespace engine
