/*
 * Matches the skill copies in the player's bag with the skills that the lead hero can learn. A
 * learnable skill leads to a row of the skill table, and two rows count as the same skill if their
 * groups are equal. The search for the best copy scans the bag anew at each call, and the checks
 * for learned levels, best copies and books build on its result.
 */
#include "Classes/UI/Skills/LeadSkills.h"

#include <algorithm>
#include <tuple>
#include <vector>

#include "Classes/Core/Strings.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Player.h"

namespace Halvorn {
namespace {

using Data::g_player;

namespace texts {
constexpr uint32_t canBeLearned = 2216, isLearned = 2217;
}

// Returns the skills that the lead hero can learn.
std::vector<const _SHeroSkillBaseData*> learnableSkills() {
  const Data::CHero* leadHero = g_player.FindLeadHero();
  // Without a lead hero, the list is empty, so leadHeroCanLearn and isBestCopy return false.
  if (!leadHero) return {};
  return tables().heroSkillBaseData.GetSHeroSkillBaseData(leadHero->GetID());
}

const SKillBaseData* findSkill(const _SHeroSkillBaseData& learnable) {
  return tables().skillBaseData.GetSkillBaseDataByID(learnable.skill);
}

bool areOfSameFamily(const SKillBaseData& skill, const SKillBaseData& other) { return skill.group == other.group; }

bool isUsedByPartner(const Data::CSkill& skill) {
  const Data::CHero* owner = skill.GetOwner();
  // A copy without an owner isn't a partner's, so unused copies can still be the best one.
  return owner && !owner->isLead();
}

// Returns whether a copy of a skill is better than another one. If level and experience are equal, the copy that the
// lead hero uses is better.
bool isBetter(const Data::CSkill& copy, const Data::CSkill& other) {
  const auto progressOf = [](const Data::CSkill& skill) {
    const bool isUsed = skill.GetOwner() != nullptr;
    // Tuples compare from left to right: level 3 with 0 experience beats level 2 with 900. The row
    // must not be null here; findBestCopy checks this first.
    return std::tuple(skill.GetBase()->level, skill.experience, isUsed);
  };
  return progressOf(copy) > progressOf(other);
}

}  // namespace

// --- Skill families ---

bool leadHeroCanLearn(const SKillBaseData& skill) {
  return std::ranges::any_of(learnableSkills(), [&skill](const _SHeroSkillBaseData* learnable) {
    const SKillBaseData* learnableSkill = findSkill(*learnable);
    return learnableSkill && areOfSameFamily(*learnableSkill, skill);
  });
}

bool isOfFamily(const Data::CSkill& copy, const _SHeroSkillBaseData& learnable) {
  const SKillBaseData* learnableSkill = findSkill(learnable);
  return learnableSkill && copy.GetBase() && areOfSameFamily(*learnableSkill, *copy.GetBase());
}

// --- Best copies ---

const Data::CSkill* findBestCopy(const SKillBaseData& skill) {
  const Data::CSkill* best = nullptr;
  for (const Data::CSkill* copy : g_player.GetBag().getSkillInBag()) {
    const bool isCopyOfSkill = copy->GetBase() && areOfSameFamily(*copy->GetBase(), skill);
    if (!isCopyOfSkill || isUsedByPartner(*copy)) continue;
    // In a full tie, the copy that comes first in the bag stays the best, so a family has at most
    // one best copy.
    if (!best || isBetter(*copy, *best)) best = copy;
  }
  return best;
}

const Data::CSkill* findBestCopy(const _SHeroSkillBaseData& learnable) {
  const SKillBaseData* skill = findSkill(learnable);
  return skill ? findBestCopy(*skill) : nullptr;
}

bool isLevelLearned(const SKillBaseData& skill) {
  const Data::CSkill* best = findBestCopy(skill);
  // A best copy of level 5 also covers a book for level 3.
  return best && best->GetBase()->level >= skill.level;
}

bool isBestCopy(const Data::CSkill& copy) {
  // Compares addresses, so `copy` must be the object from the bag itself, not a duplicate of it.
  return std::ranges::any_of(
      learnableSkills(), [&copy](const _SHeroSkillBaseData* learnable) { return findBestCopy(*learnable) == &copy; });
}

// --- Skill books ---

std::string formatTaughtSkill(const SItemBaseData& book) {
  const SKillBaseData* skill = tables().skillBaseData.find(book.contentId);
  if (!skill) return "";
  return gameText(isLevelLearned(*skill) ? texts::isLearned : texts::canBeLearned, skill->name, skill->level);
}

}  // namespace Halvorn
