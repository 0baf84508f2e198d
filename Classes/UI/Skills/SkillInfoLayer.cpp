#include "Classes/UI/Skills/SkillInfoLayer.h"

#include <string_view>

#include "Classes/Base/Pictures.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Core/Assert.h"
#include "Classes/Core/Strings.h"
#include "Classes/Data/GameDataManager.h"

namespace Halvorn {

void CSkillInfoLayer::Initialize(const Thing& skill) {
  const SKillBaseData* row = tables().skillBaseData.GetSkillBaseDataByID(skill.id);
  if (!HALVORN_CHECK(row, "skill not exist!")) return;

  // The icon gets no count, and a tap on it doesn't open this popup again.
  const Thing thing{.kind = Thing::Skill, .id = skill.id};
  const ThingLook look = lookOf(thing);
  showThing(m_pSkillIcon, thing, kLetTapThrough);
  m_pSkillName->setText(look.name);
  m_pSkillName->setColor(nameColor(look));
  m_pSkillLevel->setText(formatText("LV:%d", row->level));
  m_pSkillQuality->setPicture(g_QualityFile[row->quality]);

  cost->setText(std::to_string(row->cost));
  m_UsePercent->setText(formatText("%d%%", row->useChance));

  constexpr float kExperienceWidth = 76;  // space beside the heading
  const auto* ownSkill = static_cast<const Data::CSkill*>(skill.findOwned());
  const int experience = ownSkill ? static_cast<int>(ownSkill->experience) : 0;
  const bool hasNextLevel = row->experience != 0;
  m_pSkillExp->setText(hasNextLevel ? formatText("%d/%d", experience, row->experience) : "MAX");
  shrinkToWidth(m_pSkillExp, kExperienceWidth);

  // In most rows, both texts are the same. The popup then shows only one of them.
  const bool areTextsEqual = std::string_view(row->effectText) == row->description;
  m_pSkillDescribe->setText(row->description);
  m_pSkillEffect->setText(areTextsEqual ? "" : row->effectText);
}

}  // namespace Halvorn
