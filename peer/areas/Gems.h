#pragma once

#include "peer/World.h"

namespace peer {

// Adds the bonuses of the gems in a piece of equipment to its wearer's properties.
void addGemBonuses(const World& world, const Equipment& piece, Properties& properties);

}  // namespace peer
