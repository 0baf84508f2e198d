#pragma once

#include "peer/areas/Cultivation.h"

// What heart methods are worth, and which of them a player keeps.
namespace peer {

const Row& rowOf(const World& world, const HeartMethod& method);
// The experience with which a level begins, counted from the first.
int beginOf(const Row& row, int level);
int worthOf(const World& world, const HeartMethod& method);  // in stored experience

// Where there is no room, the least method becomes stored experience. Returns the uid of the new one; or 0 when that
// was the least.
uint64_t addHeartMethod(const World& world, Role& role, uint16_t id);

// What is more than the list can hold becomes stored experience: first what nobody practises, and the least of it.
// Returns whether there was any.
bool storeSurplus(const World& world, Cultivation& state);

}  // namespace peer
