#pragma once

#include "peer/World.h"

namespace peer {

// Adds the effects of a piece's divine attributes to the properties of its wearer. Does nothing if the wearer is a
// partner, because only the lead hero benefits from these attributes.
void addDivineBonuses(const World& world, const Role& role, const Equipment& piece, Properties& properties);

}  // namespace peer
