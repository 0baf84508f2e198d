#pragma once

#include <cstdint>
#include <map>

#include "peer/Role.h"

namespace peer {

struct World;

// The bots: invented players. Thanks to them, players have opponents, guilds have members and rankings have names even
// if nobody else plays. The values of a bot depend only on its number, which is also its role id. So they are the same
// in every run. Bots with lower numbers are stronger.
class Bots {
 public:
  static constexpr uint32_t kLast = 1000;  // highest number

  // Returns the bot with this number, or null for 0 and for numbers above kLast.
  const Role* find(const World& world, uint32_t number) const;

 private:
  // The bots that were needed so far, by number.
  mutable std::map<uint32_t, Role> bots_;
};

}  // namespace peer
