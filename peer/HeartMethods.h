#pragma once

#include "peer/areas/Cultivation.h"

// Heart methods: techniques that heroes practise for better properties. A role can own at most kMaxHeartMethods of
// them.
//
// The player can convert a heart method to *stored experience*. With this experience, he raises the levels of other
// heart methods.
namespace peer {

// Returns the row of a method in EvilEquipBaseData.
const Row& rowOf(const World& world, const HeartMethod& method);
// Returns the total experience with which a method reaches a level. `row` is the method's row.
int experienceAtLevel(const Row& row, int level);
// Returns the stored experience that the player gets for converting a method.
int storedExperienceOf(const World& world, const HeartMethod& method);

// Gives the role a new method, and returns its uid. If the role already has the highest number of methods, the least
// valuable one is converted: see convertSurplusMethods(). Returns 0 if that was the new method itself.
uint64_t addHeartMethod(const World& world, Role& role, uint16_t id);

// Converts methods to stored experience as long as the role has too many. Begins with methods that no hero practises,
// and with the least valuable of them. Returns whether it has converted any.
bool convertSurplusMethods(const World& world, Cultivation& cultivation);

}  // namespace peer
