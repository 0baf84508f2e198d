#pragma once

#include <cstdint>
#include <map>

#include "peer/Role.h"

namespace peer {

struct World;

// The players who are not there, so that nobody is alone: rivals, members of guilds, names in lists. Each is made up
// from its number, which is also its role id, and is the same in every run. The first are the strongest.
class Bots {
 public:
  static constexpr uint32_t kLast = 1000;

  // Null for 0 and above the last.
  const Role* find(const World& world, uint32_t number) const;

 private:
  mutable std::map<uint32_t, Role> made_;
};

}  // namespace peer
