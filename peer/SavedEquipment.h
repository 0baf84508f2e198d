#pragma once

namespace peer {

struct World;

// Corrects the equipment that older versions of the servers have saved. Makes each correction only once, because
// players can change the same values later.
void updateSavedEquipment(World& world);

}  // namespace peer
