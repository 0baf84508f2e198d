#pragma once

#include "peer/areas/Cultivation.h"

// Heart methods: their experience, and the list of those that a role owns. Its length is limited.
//
// The player can convert a method to *stored experience*, with which he raises the levels of others.
namespace peer {

// Returns the row of a method in EvilEquipBaseData.
const Row& rowOf(const World& world, const HeartMethod& method);
// Returns the total experience with which a method reaches a level. `row` is the method's row.
int experienceAtLevel(const Row& row, int level);
// Returns the stored experience that the player gets for converting a method.
int storedExperienceOf(const World& world, const HeartMethod& method);

// Adds a new method, and returns its uid. If the list is full, convertSurplusMethods() converts a method. The function
// returns 0 if this was the new one.
uint64_t addHeartMethod(const World& world, Role& role, uint16_t id);

// Converts methods to stored experience until the list is short enough. Begins with methods that no hero practises, and
// with the least valuable of them. Returns whether it has converted any.
bool convertSurplusMethods(const World& world, Cultivation& state);

}  // namespace peer
