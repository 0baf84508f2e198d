#pragma once

#include "peer/areas/Cultivation.h"

// Heart methods: their experience, and the limited list in which a role owns them.
//
// The player can convert a method to *stored experience*, with which he raises the others.
namespace peer {

// Returns the row of a method in EvilEquipBaseData.
const Row& rowOf(const World& world, const HeartMethod& method);
// Returns the total experience at the beginning of a level. `row` is that of the method.
int beginOf(const Row& row, int level);
// Returns the stored experience that the player gets for converting a method.
int worthOf(const World& world, const HeartMethod& method);

// Adds a new method, and returns its uid. If the list is full, the least valuable method is converted. If that is the
// new one, the function returns 0.
uint64_t addHeartMethod(const World& world, Role& role, uint16_t id);

// Converts methods until the list isn't too long any more: first those that nobody practises, and the least valuable
// ones first. Returns whether there were any.
bool storeSurplus(const World& world, Cultivation& state);

}  // namespace peer
