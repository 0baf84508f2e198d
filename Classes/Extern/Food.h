#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

namespace Halvorn {

// Limits the food for an object to what the object still needs, by removing uids from the end of `food`.
//
// Food is what the player uses up to give experience to a skill or a piece of equipment: other objects of the same
// kind. `experienceOf` returns the experience that such an object gives.
template <typename ExperienceOf>
void dropSurplus(std::vector<uint64_t>& food, int64_t neededExperience, ExperienceOf experienceOf) {
  size_t neededCount = 0;
  int64_t experience = 0;
  while (neededCount < food.size() && experience < neededExperience) {
    experience += experienceOf(food[neededCount]);
    ++neededCount;
  }
  food.resize(neededCount);
}

}  // namespace Halvorn
