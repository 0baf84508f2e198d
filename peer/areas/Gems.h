#pragma once

#include "peer/World.h"

namespace peer {

// Adds the bonuses of a piece's gems to the properties of its wearer.
void addGemBonuses(const World& world, const Equipment& piece, Properties& properties);

}  // namespace peer
