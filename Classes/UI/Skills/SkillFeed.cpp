/*
 * Stores the choice of a fed skill and its food in g_skills, and works out which skills may be
 * eaten and what they yield. The choice consists of unique ids, which are looked up in g_player at
 * each use, so a skill that is gone is found as null. Choose the fed skill before the food:
 * chooseFedSkill clears the food, and canBeFood accepts nothing without a fed skill.
 */
#include "Classes/UI/Skills/SkillFeed.h"

#include <algorithm>
#include <utility>

#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Skills.h"

namespace Halvorn {

using Data::g_player;
using Data::g_skills;

// --- The chosen skills ---

const Data::CSkill* findFedSkill() { return g_player.GetSkill(g_skills.NowUpSkillUID); }

void chooseFedSkill(uint64_t skillUid) {
  g_skills.NowUpSkillUID = skillUid;
  g_skills.EatedSkillVector.clear();
}

// This refers to the stored list itself, so a later choice changes what the caller sees.
const std::vector<uint64_t>& chosenFood() { return g_skills.EatedSkillVector; }

void chooseFood(const std::vector<uint64_t>& skillUids) { g_skills.EatedSkillVector = skillUids; }

// --- Skills as food ---

bool canBeFood(const Data::CSkill& skill) {
  const Data::CSkill* fedSkill = findFedSkill();
  // Compares addresses, so the caller must pass the player's own skill object and not a copy.
  if (!fedSkill || &skill == fedSkill) return false;
  const bool hasOwner = skill.GetOwner() != nullptr;
  return !hasOwner && skill.GetQuality() <= fedSkill->GetQuality();
}

std::vector<uint64_t> possibleFood() {
  std::vector<const Data::CSkill*> skills;
  for (const Data::CSkill* skill : g_player.GetBag().getSkillInBag()) {
    // The check of GetBase also protects the sort below, which reads the level from it.
    if (skill->GetBase() && canBeFood(*skill)) skills.push_back(skill);
  }
  // Pairs compare quality first, so quality 2 at level 9 comes before quality 3 at level 1.
  const auto qualityAndLevel = [](const Data::CSkill* skill) {
    return std::pair(skill->GetQuality(), skill->GetBase()->level);
  };
  std::ranges::stable_sort(skills, {}, qualityAndLevel);

  std::vector<uint64_t> uids;
  for (const Data::CSkill* skill : skills) {
    uids.push_back(skill->uid);
  }
  return uids;
}

int experienceAsFood(uint64_t skillUid) {
  const Data::CSkill* skill = g_player.GetSkill(skillUid);
  return skill ? static_cast<int>(skill->experience) + skill->GetOfferedExp() : 0;
}

int totalExperienceAsFood(std::span<const uint64_t> skillUids) {
  int experience = 0;
  for (const uint64_t uid : skillUids) {
    experience += experienceAsFood(uid);
  }
  return experience;
}

// --- The highest level of a skill ---

bool hasHighestLevel(const Data::CSkill& skill) {
  const SKillBaseData* currentLevel = skill.GetBase();
  const bool hasNextLevel = currentLevel && currentLevel->experience != 0;
  return !hasNextLevel;
}

int experienceToHighestLevel(const Data::CSkill& skill) {
  const SKillBaseData* currentLevel = skill.GetBase();
  if (!currentLevel) return 0;

  // The row of each level has the experience that leads from this level to the next one.
  const auto remainingLevels = tables().skillBaseData.findAll([currentLevel](const SKillBaseData& row) {
    // Includes the current level, whose full requirement is counted here and reduced by the
    // skill's progress below. If the levels need 20, 80 and 0, a skill at the first level with 5
    // experience still needs 95.
    return row.group == currentLevel->group && row.level >= currentLevel->level;
  });
  int neededExperience = 0;
  for (const SKillBaseData* level : remainingLevels) {
    neededExperience += level->experience;
  }
  return std::max(neededExperience - static_cast<int>(skill.experience), 0);
}

}  // namespace Halvorn
