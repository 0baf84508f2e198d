#pragma once

#include <cstdint>
#include <vector>

#include "Classes/GameLogic/GameObject.h"

// What can be fed to a skill.
namespace Halvorn {

constexpr size_t kMostFood = 8;

// Nobody carries it, it is not the one that is fed, and no better than that.
bool isFood(const Data::CSkill& skill);
int foodWorth(const Data::CSkill& skill);       // in experience
int experienceLeft(const Data::CSkill& skill);  // until nothing makes it better
std::vector<uint64_t> spareSkills();            // all that could be food, the weakest first
bool isGrown(const Data::CSkill& skill);        // nothing makes it better

}  // namespace Halvorn
