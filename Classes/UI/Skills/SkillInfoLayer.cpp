#include "Classes/UI/Skills/SkillInfoLayer.h"

#include "Classes/Base/Pictures.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Core/Assert.h"
#include "Classes/Core/Strings.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/Things.h"

namespace Halvorn {

void CSkillInfoLayer::Initialize(const Thing& skill) {
  const SKillBaseData* row = tables().skillBaseData.GetSkillBaseDataByID(skill.id);
  if (!HALVORN_CHECK(row, "skill not exist!")) return;
  const Thing thing{.kind = Thing::Skill, .id = skill.id};
  const ThingLook look = lookOf(thing);
  showThing(m_pSkillIcon, thing, kLetTapThrough);
  m_pSkillQuality->setPicture(g_QualityFile[row->quality]);
  m_pSkillName->setText(look.name);
  m_pSkillName->setColor(nameColor(look));
  m_pSkillLevel->setText(formatText("LV:%d", row->level));
  m_pSkillDescribe->setText(row->description);
  m_pSkillEffect->setText(row->effectText == std::string(row->description) ? "" : row->effectText);
  m_UsePercent->setText(formatText("%d%%", row->useChance));
  const auto* own = static_cast<const Data::CSkill*>(skill.findOwned());
  const int learnt = own ? static_cast<int>(own->experience) : 0;
  m_pSkillExp->setText(row->experience ? formatText("%d/%d", learnt, row->experience) : "MAX");
  constexpr float kRoom = 76;  // up to the end of the bar
  shrinkToWidth(m_pSkillExp, kRoom);
  cost->setText(std::to_string(row->cost));
}

}  // namespace Halvorn
