#include "Classes/UI/Skills/SkillInfoLayer.h"

#include <string>
#include <string_view>

#include "Classes/Base/Pictures.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Core/Assert.h"
#include "Classes/Core/Strings.h"
#include "Classes/Data/GameDataManager.h"

namespace Halvorn {
namespace {

// Returns the experience of the player's own skill and the experience that its next level needs, such as "20/80".
// Returns "MAX" for the highest level.
std::string formatExperience(const Thing& skill, const SKillBaseData& row) {
  const bool hasNextLevel = row.experience != 0;
  if (!hasNextLevel) return "MAX";
  const auto* ownSkill = static_cast<const Data::CSkill*>(skill.findOwned());
  const int experience = ownSkill ? static_cast<int>(ownSkill->experience) : 0;
  return formatText("%d/%d", experience, row.experience);
}

}  // namespace

void CSkillInfoLayer::Initialize(const Thing& skill) {
  constexpr float kExperienceWidth = 76;  // space beside the heading
  const SKillBaseData* row = tables().skillBaseData.GetSkillBaseDataByID(skill.id);
  if (!HALVORN_CHECK(row, "skill not exist!")) return;

  // The icon shows no count, and a tap on the icon doesn't open this popup again.
  const Thing skillWithoutCount{.kind = Thing::Skill, .id = skill.id};
  showThing(m_pSkillIcon, skillWithoutCount, kLetTapThrough);

  const ThingLook look = lookOf(skillWithoutCount);
  m_pSkillName->setText(look.name);
  m_pSkillName->setColor(nameColor(look));
  m_pSkillLevel->setText(formatText("LV:%d", row->level));
  m_pSkillQuality->setPicture(g_QualityFile[row->quality]);

  cost->setText(std::to_string(row->cost));
  m_UsePercent->setText(formatText("%d%%", row->useChance));
  m_pSkillExp->setText(formatExperience(skill, *row));
  shrinkToWidth(m_pSkillExp, kExperienceWidth);

  // In most rows, both texts are the same. The popup then shows only one of them.
  const bool areTextsEqual = std::string_view(row->effectText) == row->description;
  m_pSkillDescribe->setText(row->description);
  m_pSkillEffect->setText(areTextsEqual ? "" : row->effectText);
}

}  // namespace Halvorn
