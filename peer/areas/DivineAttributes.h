#pragma once

#include "peer/World.h"

namespace peer {

// Adds the divine attributes of a piece of equipment to its wearer's properties. They count only for the lead hero.
void addDivineBonuses(const World& world, const Role& role, const Equipment& piece, Properties& properties);

}  // namespace peer
