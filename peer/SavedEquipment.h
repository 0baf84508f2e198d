#pragma once

namespace peer {

struct World;

// Corrects the equipment that older versions of the servers have saved. Each correction is only made once, when the new
// version starts for the first time. Afterwards, players can change the corrected values.
void updateSavedEquipment(World& world);

}  // namespace peer
