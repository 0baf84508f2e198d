#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/Ref.h"

namespace engine {

// News by name. Observers run at once, in the order of their registration, and are signed off when they die.
class Notifications {
 public:
  using Callback = std::function<void(Object* subject)>;

  // One callback an observer and name; a second replaces the first.
  void add(Object* observer, const std::string& name, Callback callback);
  void remove(const Object* observer, const std::string& name);
  void removeAll(const Object* observer);
  void post(const std::string& name, Object* subject = nullptr);

 private:
  struct Entry {
    Object* observer;
    std::string name;
    Callback callback;
  };
  std::vector<std::shared_ptr<Entry>> entries_;
};

}  // namespace engine
