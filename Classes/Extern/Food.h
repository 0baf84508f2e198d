#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

namespace Halvorn {

// A skill or a piece of equipment gains experience when the player feeds other objects of the same kind to it.
//
// Removes the surplus from the end of `food`, the uids of the objects to feed. The others are enough to reach
// `neededExperience`, if there is enough food. `experienceOf(uid)` returns the experience that one object gives.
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
