#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/Ref.h"

namespace engine {

// Distributes events, which are identified by their names, to the objects that observe them. A destroyed observer is
// removed.
class Notifications {
 public:
  using Callback = std::function<void(Object* subject)>;

  // Adds an observer of the event. An earlier callback of this observer for the same event is replaced.
  void add(Object* observer, const std::string& event, Callback callback);
  void remove(const Object* observer, const std::string& event);
  void removeAll(const Object* observer);  // removes the observer from all events

  // Calls the observers of the event synchronously, in the order of their registration. `subject` is the object that
  // the event is about, or null.
  void post(const std::string& event, Object* subject = nullptr);

 private:
  struct Observation {
    Object* observer;  // null once the observation was removed
    std::string event;
    Callback callback;
  };
  void removeIf(const std::function<bool(const Observation&)>& mustRemove);

  std::vector<std::shared_ptr<Observation>> observations_;
};

}  // namespace engine
