#include "Classes/UI/Skills/SkillRow.h"

#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/Player.h"

namespace Halvorn {
namespace {

constexpr uint32_t kOwner = 2222, kNeedsLevel = 196, kCost = 666, kOpen = 684;

}  // namespace

void SkillRow::showSkill(const SKillBaseData& skill, uint64_t own) {
  const Thing thing{.kind = Thing::Skill, .id = skill.id, .uid = own};
  const ThingLook look = lookOf(thing);
  showThing(m_pSpriteSkillNode, thing);
  m_Name->setText(formatText("%s Lv.%d", look.name, skill.level));
  m_Name->setColor(nameColor(look));
  m_Cost->setText(formatText("%s:%d", GameString(kCost), skill.cost));
  m_Description->setText(skill.description);
}

void SkillRow::showNote(const std::string& note) { m_Cost->setText(note); }

void SkillRow::showOwner(const std::string& hero) { m_Description->setText(GameString(kOwner) + hero); }

void SkillRow::showOpening(int level) {
  setText(m_OpenLevel, isOpen(level) ? kOpen : kNeedsLevel, level);
  setGreenOrRed(m_OpenLevel, isOpen(level));
}

bool SkillRow::isOpen(int level) { return Data::g_player.level >= level; }

}  // namespace Halvorn
