#include "engine/Notifications.h"

#include <algorithm>

namespace engine {

void Notifications::add(Object* observer, const std::string& name, Callback callback) {
  remove(observer, name);
  observer->registered_ = true;
  entries_.push_back(std::make_shared<Entry>(Entry{observer, name, std::move(callback)}));
}

void Notifications::remove(const Object* observer, const std::string& name) {
  removeIf([&](const Entry& entry) { return entry.observer == observer && entry.name == name; });
}

void Notifications::removeAll(const Object* observer) {
  removeIf([&](const Entry& entry) { return entry.observer == observer; });
}

void Notifications::removeIf(const std::function<bool(const Entry&)>& mustRemove) {
  std::erase_if(entries_, [&](const auto& entry) {
    if (!mustRemove(*entry)) return false;
    entry->observer = nullptr;  // post() may still hold this entry
    return true;
  });
}

void Notifications::post(const std::string& name, Object* subject) {
  // Callbacks may change the list, so this loop uses a copy.
  for (const auto entries = entries_; const auto& entry : entries) {
    if (!entry->observer || entry->name != name) continue;
    const Ref<Object> keepsAlive(entry->observer);
    entry->callback(subject);
  }
}

}  // namespace engine
