#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

#include "Classes/GameLogic/GameObject.h"

// Rules for feeding skills. The player chooses one skill, the *fed skill*, and some others as its *food*. The fed skill
// gains the experience of its food, and the food disappears.
namespace Halvorn {

// Highest number of skills that can be food at once.
constexpr size_t kMaxFood = 8;

// --- The chosen skills ---

// Returns the fed skill, or null if the player hasn't chosen one.
const Data::CSkill* findFedSkill();
// Chooses the fed skill, or none if the unique id is 0. Also removes the chosen food, because the new fed skill may not
// accept it.
void chooseFedSkill(uint64_t skillUid);

// Returns the unique ids of the food.
const std::vector<uint64_t>& chosenFood();
void chooseFood(const std::vector<uint64_t>& skillUids);

// --- Skills as food ---

// Returns whether a skill can be food for the fed skill. It can't if a hero uses it, or if its quality is higher than
// that of the fed skill.
bool canBeFood(const Data::CSkill& skill);
// Returns the unique ids of all skills that can be food for the fed skill, the weakest first.
std::vector<uint64_t> possibleFood();

// Returns the experience that a skill gives as food, or 0 if the player no longer has this skill.
int experienceAsFood(uint64_t skillUid);
int totalExperienceAsFood(std::span<const uint64_t> skillUids);

// --- The highest level of a skill ---

// Returns whether a skill has its highest level, so that feeding has no effect. Also returns true for a skill that
// isn't in the skill table.
bool hasHighestLevel(const Data::CSkill& skill);
// Returns the experience that a skill still needs to reach its highest level.
int experienceToHighestLevel(const Data::CSkill& skill);

}  // namespace Halvorn
