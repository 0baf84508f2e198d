#pragma once

#include "peer/Session.h"

namespace peer {

// Returns the row of EquipBaseData that describes a piece of equipment.
const Row& equipmentRow(const World& world, const Equipment& piece);

// Sends the properties of the hero who wears the piece. Does nothing if nobody wears it. Call this after each change of
// a piece, because it changes the wearer's properties.
void sendWearerProperties(Session& session, const Equipment& piece);

}  // namespace peer
