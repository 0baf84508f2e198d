#include "Classes/UI/Skills/LeadSkills.h"

#include <algorithm>

#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Player.h"

namespace Halvorn {
namespace {

using Data::g_player;

struct Learnt {
  const Data::CSkill *plain = nullptr, *better = nullptr;
};

Learnt learntOf(const _SHeroSkillBaseData& row) {
  constexpr uint16_t kLastLeadHero = 9;
  Learnt learnt;
  for (const Data::CSkill* skill : g_player.GetBag().getSkillInBag()) {
    const Data::CHero* owner = skill->GetOwner();
    if ((owner && owner->GetID() > kLastLeadHero) || !isOfFamily(*skill, row)) continue;
    if (skill->GetID() != row.skill) {
      learnt.better = skill;
    } else if (!learnt.plain) {
      learnt.plain = skill;
    }
  }
  return learnt;
}

}  // namespace

bool isOfFamily(const Data::CSkill& skill, const _SHeroSkillBaseData& row) {
  const SKillBaseData* base = CGameDataManager::Instance->skillBaseData.GetSkillBaseDataByID(row.skill);
  return base && skill.GetBase() && skill.GetBase()->group == base->group;
}

const Data::CSkill* learntSkill(const _SHeroSkillBaseData& row) {
  constexpr int kLevel = 50;
  const auto [plain, better] = learntOf(row);
  return better && (!plain || g_player.level >= kLevel) ? better : plain;
}

bool isLearnt(const Data::CSkill& skill) {
  const Data::CHero* lead = g_player.GetHeroFromDisplayList(0);
  if (!lead) return false;
  const auto rows = CGameDataManager::Instance->heroSkillBaseData.GetSHeroSkillBaseData(lead->GetID());
  return std::ranges::any_of(rows, [&](const _SHeroSkillBaseData* row) {
    return &skill == learntSkill(*row) || &skill == learntOf(*row).better;
  });
}

}  // namespace Halvorn
