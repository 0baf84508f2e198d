#include "peer/Role.h"

#include <algorithm>

namespace peer {

uint64_t Role::addItem(uint16_t item) {
  auto pile = std::ranges::find(items, item, &Item::id);
  if (pile == items.end()) pile = items.insert(pile, {newUid(), item, 0});
  ++pile->count;
  return pile->uid;
}

bool Role::takeItem(uint16_t item) {
  const auto pile = std::ranges::find(items, item, &Item::id);
  if (pile == items.end()) return false;
  if (--pile->count == 0) items.erase(pile);
  return true;
}

bool Role::gainExperience(uint32_t gained, const std::vector<int>& needed) {
  const uint16_t before = level;
  experience += gained;
  while (level < needed.size() && experience >= static_cast<uint32_t>(needed[level - 1])) {
    experience -= needed[level - 1];
    ++level;
  }
  return level > before;
}

}  // namespace peer
