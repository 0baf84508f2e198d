#pragma once

#include <algorithm>
#include <cstdint>

#include "peer/Role.h"

namespace peer {

// Returns the unique id of the role's pile of an item, or 0 if the role has none of this item.
inline uint64_t pileUidOf(const Role& role, uint16_t itemId) {
  const auto pile = std::ranges::find(role.items, itemId, &Item::id);
  return pile == role.items.end() ? 0 : pile->uid;
}

}  // namespace peer
