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

  // Replaces an earlier callback of this observer for this name.
  void add(Object* observer, const std::string& name, Callback callback);
  void remove(const Object* observer, const std::string& name);
  void removeAll(const Object* observer);

  // Calls all observers of this name before it returns, in the order of their registration.
  void post(const std::string& name, Object* subject = nullptr);

 private:
  struct Entry {
    Object* observer;  // null once it was removed
    std::string name;
    Callback callback;
  };
  void removeIf(const std::function<bool(const Entry&)>& mustRemove);

  std::vector<std::shared_ptr<Entry>> entries_;
};

}  // namespace engine
