#include "Classes/UI/Skills/SkillFeed.h"

#include <algorithm>

#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Skills.h"

namespace Halvorn {

using Data::g_player;

bool isFood(const Data::CSkill& skill) {
  const Data::CSkill* fed = g_player.GetSkill(Data::g_skills.NowUpSkillUID);
  return fed && &skill != fed && !skill.GetOwner() && skill.GetQuality() <= fed->GetQuality();
}

int foodWorth(const Data::CSkill& skill) { return static_cast<int>(skill.experience) + skill.GetOfferedExp(); }

int experienceLeft(const Data::CSkill& skill) {
  const SKillBaseData* now = skill.GetBase();
  int left = -static_cast<int>(skill.experience);
  for (const SKillBaseData* row : tables().skillBaseData.findAll(
           [now](const SKillBaseData& row) { return now && row.group == now->group && row.level >= now->level; })) {
    left += row->experience;
  }
  return std::max(left, 0);
}

std::vector<uint64_t> spareSkills() {
  std::vector<const Data::CSkill*> skills;
  for (const Data::CSkill* skill : g_player.GetBag().getSkillInBag()) {
    if (skill->GetBase() && isFood(*skill)) skills.push_back(skill);
  }
  std::ranges::stable_sort(
      skills, {}, [](const Data::CSkill* skill) { return skill->GetQuality() * 256 + skill->GetBase()->level; });
  std::vector<uint64_t> uids;
  for (const Data::CSkill* skill : skills) {
    uids.push_back(skill->uid);
  }
  return uids;
}

bool isGrown(const Data::CSkill& skill) { return !skill.GetBase() || skill.GetBase()->experience == 0; }

}  // namespace Halvorn
