#include "engine/Notifications.h"

#include <algorithm>

namespace engine {

void Notifications::add(Object* observer, const std::string& name, Callback callback) {
  remove(observer, name);
  observer->registered_ = true;
  entries_.push_back(std::make_shared<Entry>(Entry{observer, name, std::move(callback)}));
}

void Notifications::remove(const Object* observer, const std::string& name) {
  std::erase_if(entries_, [&](const auto& entry) {
    const bool leaves = entry->observer == observer && entry->name == name;
    if (leaves) entry->observer = nullptr;
    return leaves;
  });
}

void Notifications::removeAll(const Object* observer) {
  std::erase_if(entries_, [&](const auto& entry) {
    const bool leaves = entry->observer == observer;
    if (leaves) entry->observer = nullptr;
    return leaves;
  });
}

void Notifications::post(const std::string& name, Object* subject) {
  for (const auto entries = entries_; const auto& entry : entries) {
    if (!entry->observer || entry->name != name) continue;
    const Ref<Object> held(entry->observer);
    entry->callback(subject);
  }
}

}  // namespace engine
