#pragma once

namespace peer {

struct World;

// Corrects the equipment in saved files of older versions of the servers. Each correction is made only once, because
// players can change the same values later.
void updateSavedEquipment(World& world);

}  // namespace peer
