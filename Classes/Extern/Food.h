#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

namespace Halvorn {

// Removes objects that aren't needed from the end of `food`. `food` contains the uids of the objects that the player
// wants to feed to a skill or a piece of equipment, which needs `neededExperience`. `experienceOf(uid)` returns the
// experience that one object gives.
template <typename ExperienceOf>
void removeSurplusFood(std::vector<uint64_t>& food, int64_t neededExperience, ExperienceOf experienceOf) {
  size_t neededCount = 0;
  int64_t experience = 0;
  while (neededCount < food.size() && experience < neededExperience) {
    experience += experienceOf(food[neededCount]);
    ++neededCount;
  }
  food.resize(neededCount);
}

}  // namespace Halvorn
