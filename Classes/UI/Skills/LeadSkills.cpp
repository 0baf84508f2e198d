#include "Classes/UI/Skills/LeadSkills.h"

#include <algorithm>
#include <tuple>

#include "Classes/Core/Strings.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Player.h"

namespace Halvorn {
namespace {

using Data::g_player;

const SKillBaseData* familyOf(const _SHeroSkillBaseData& row) {
  return tables().skillBaseData.GetSkillBaseDataByID(row.skill);
}

bool isPartners(const Data::CSkill& skill) { return skill.GetOwner() && !skill.GetOwner()->isLead(); }

std::vector<const _SHeroSkillBaseData*> familiesOfLead() {
  const Data::CHero* lead = g_player.GetHeroFromDisplayList(0);
  if (!lead) return {};
  return tables().heroSkillBaseData.GetSHeroSkillBaseData(lead->GetID());
}

// Of two that are equally far, the carried one.
auto progressOf(const Data::CSkill& skill) {
  return std::tuple(skill.GetBase()->level, skill.experience, skill.GetOwner() != nullptr);
}

}  // namespace

bool isOfFamily(const Data::CSkill& skill, const _SHeroSkillBaseData& row) {
  const SKillBaseData* family = familyOf(row);
  return family && skill.GetBase() && skill.GetBase()->group == family->group;
}

const Data::CSkill* furthestOfFamily(const SKillBaseData& family) {
  const Data::CSkill* furthest = nullptr;
  for (const Data::CSkill* skill : g_player.GetBag().getSkillInBag()) {
    if (!skill->GetBase() || skill->GetBase()->group != family.group || isPartners(*skill)) continue;
    if (!furthest || progressOf(*skill) > progressOf(*furthest)) furthest = skill;
  }
  return furthest;
}

const Data::CSkill* learntSkill(const _SHeroSkillBaseData& row) {
  const SKillBaseData* family = familyOf(row);
  return family ? furthestOfFamily(*family) : nullptr;
}

bool canLearn(const SKillBaseData& skill) {
  return std::ranges::any_of(familiesOfLead(), [&](const _SHeroSkillBaseData* row) {
    const SKillBaseData* family = familyOf(*row);
    return family && family->group == skill.group;
  });
}

bool isKnown(const SKillBaseData& skill) {
  const Data::CSkill* known = furthestOfFamily(skill);
  return known && known->GetBase()->level >= skill.level;
}

std::string taughtBy(const SItemBaseData& book) {
  constexpr uint32_t kTeaches = 2216, kIsKnown = 2217;
  const SKillBaseData* skill = tables().skillBaseData.find(book.contentId);
  return skill ? gameText(isKnown(*skill) ? kIsKnown : kTeaches, skill->name, skill->level) : "";
}

bool isLearnt(const Data::CSkill& skill) {
  return std::ranges::any_of(familiesOfLead(),
                             [&](const _SHeroSkillBaseData* row) { return &skill == learntSkill(*row); });
}

}  // namespace Halvorn
