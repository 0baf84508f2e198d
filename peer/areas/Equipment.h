#pragma once

#include "peer/Session.h"

namespace peer {

// Returns a piece's row in EquipBaseData.
const Row& equipmentRow(const World& world, const Equipment& piece);

// Sends the properties of the hero who wears the piece. Does nothing if nobody wears it. Call this after each change of
// a piece, because the wearer's properties depend on it.
void sendWearerProperties(Session& session, const Equipment& piece);

}  // namespace peer
