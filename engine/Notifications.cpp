/*
 * Keeps the observations in one list and posts an event by walking a copy of it. The copy shares
 * its entries with the list, so an observer removed during a post is skipped, and a running
 * callback outlives its own removal. An observer added meanwhile waits for the next post.
 */
#include "engine/Notifications.h"

#include <algorithm>

namespace engine {

void Notifications::add(Object* observer, const std::string& event, Callback callback) {
  // Replacing a callback moves the observer to the end of the order.
  remove(observer, event);
  observer->wasRegistered_ = true;
  observations_.push_back(std::make_shared<Observation>(Observation{observer, event, std::move(callback)}));
}

void Notifications::remove(const Object* observer, const std::string& event) {
  removeIf(
      [&](const Observation& observation) { return observation.observer == observer && observation.event == event; });
}

void Notifications::removeAll(const Object* observer) {
  removeIf([&](const Observation& observation) { return observation.observer == observer; });
}

void Notifications::removeIf(const std::function<bool(const Observation&)>& mustRemove) {
  std::erase_if(observations_, [&](const auto& observation) {
    if (!mustRemove(*observation)) return false;
    observation->observer = nullptr;  // makes post() skip the observation
    return true;
  });
}

void Notifications::post(const std::string& event, Object* subject) {
  // Callbacks may add and remove observers, so this loop uses a copy of the list.
  for (const auto observations = observations_; const auto& observation : observations) {
    if (!observation->observer || observation->event != event) continue;

    // The callback may drop the last other reference to its observer.
    const Ref<Object> keepsAlive(observation->observer);
    observation->callback(subject);
  }
}

}  // namespace engine
