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

// Returns the rows of the skills that the lead hero can learn.
std::vector<const _SHeroSkillBaseData*> rowsOfLeadHero() {
  const Data::CHero* leadHero = g_player.GetHeroFromDisplayList(0);
  if (!leadHero) return {};
  return tables().heroSkillBaseData.GetSHeroSkillBaseData(leadHero->GetID());
}

const SKillBaseData* findSkill(const _SHeroSkillBaseData& row) {
  return tables().skillBaseData.GetSkillBaseDataByID(row.skill);
}

bool isUsedByPartner(const Data::CSkill& skill) {
  const Data::CHero* owner = skill.GetOwner();
  return owner && !owner->isLead();
}

// Returns a value by which copies of a skill are compared. If level and experience are equal, the copy that the lead
// hero uses is the better one.
auto progressOf(const Data::CSkill& skill) {
  const bool isUsed = skill.GetOwner() != nullptr;
  return std::tuple(skill.GetBase()->level, skill.experience, isUsed);
}

}  // namespace

// --- Families ---

bool canLearn(const SKillBaseData& skill) {
  return std::ranges::any_of(rowsOfLeadHero(), [&skill](const _SHeroSkillBaseData* row) {
    const SKillBaseData* learnableSkill = findSkill(*row);
    return learnableSkill && learnableSkill->group == skill.group;
  });
}

bool isOfFamily(const Data::CSkill& skill, const _SHeroSkillBaseData& row) {
  const SKillBaseData* skillOfRow = findSkill(row);
  return skillOfRow && skill.GetBase() && skill.GetBase()->group == skillOfRow->group;
}

// --- Best copies ---

const Data::CSkill* furthestOfFamily(const SKillBaseData& skill) {
  const Data::CSkill* best = nullptr;
  for (const Data::CSkill* copy : g_player.GetBag().getSkillInBag()) {
    const bool isOfSameFamily = copy->GetBase() && copy->GetBase()->group == skill.group;
    if (!isOfSameFamily || isUsedByPartner(*copy)) continue;
    if (!best || progressOf(*copy) > progressOf(*best)) best = copy;
  }
  return best;
}

const Data::CSkill* learntSkill(const _SHeroSkillBaseData& row) {
  const SKillBaseData* skill = findSkill(row);
  return skill ? furthestOfFamily(*skill) : nullptr;
}

bool isKnown(const SKillBaseData& skill) {
  const Data::CSkill* best = furthestOfFamily(skill);
  return best && best->GetBase()->level >= skill.level;
}

bool isLearnt(const Data::CSkill& skill) {
  return std::ranges::any_of(rowsOfLeadHero(),
                             [&skill](const _SHeroSkillBaseData* row) { return learntSkill(*row) == &skill; });
}

std::string taughtBy(const SItemBaseData& book) {
  constexpr uint32_t kTeaches = 2216, kAlreadyKnown = 2217;
  const SKillBaseData* skill = tables().skillBaseData.find(book.contentId);
  if (!skill) return "";
  return gameText(isKnown(*skill) ? kAlreadyKnown : kTeaches, skill->name, skill->level);
}

}  // namespace Halvorn
