#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

#include "Classes/GameLogic/GameObject.h"

// Rules for feeding skills. The player chooses a skill, and feeds other skills to it. The *fed skill* gains their
// experience. The other skills are its *food*, and disappear.
//
// Data::g_skills contains the current choice: the fed skill is NowUpSkillUID, and the food is EatedSkillVector.
namespace Halvorn {

// Highest number of skills that can be fed at once.
constexpr size_t kMaxFood = 8;

// Returns whether a skill can be food for the fed skill. No hero may use it, and its quality must not be higher.
bool canBeFood(const Data::CSkill& skill);
// Returns the unique ids of all skills that can be food for the fed skill, the weakest first.
std::vector<uint64_t> possibleFood();

// Returns the experience that a skill gives as food, or 0 if the player no longer has the skill.
int experienceAsFood(uint64_t skillUid);
int totalExperienceAsFood(std::span<const uint64_t> skillUids);

// Returns whether the skill has its highest level, so that feeding has no effect.
bool hasHighestLevel(const Data::CSkill& skill);
// Returns the experience that the skill still needs to reach its highest level.
int experienceToHighestLevel(const Data::CSkill& skill);

}  // namespace Halvorn
