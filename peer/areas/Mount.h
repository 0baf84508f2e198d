#pragma once

#include "peer/States.h"
#include "peer/World.h"

namespace peer {

// The mount is the lead hero's horse. The higher its level, the more it adds to his properties.
struct Mount {
  static constexpr const char* kName = "mount";
  int level = 0;  // 0 if the player has no mount yet
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Mount, level)
};

// Adds the bonuses of the mount to the lead hero's properties. Does nothing for partners.
void addMountBonuses(const World& world, const Role& role, const Hero& hero, Properties& properties);

}  // namespace peer
