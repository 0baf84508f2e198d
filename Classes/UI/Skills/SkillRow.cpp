/*
 * Fills the labels of a skill row: showSkill writes everything except the required level, and
 * showNote and showOwner then overwrite the cost and the description, so they must be called after
 * showSkill.
 */
#include "Classes/UI/Skills/SkillRow.h"

#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/Player.h"

namespace Halvorn {
namespace {

namespace texts {
constexpr uint32_t owner = 2222, levelNeeded = 196, cost = 666, isOpen = 684;
}

}  // namespace

void SkillRow::showSkill(const SKillBaseData& skill, uint64_t uid) {
  const Thing thing{.kind = Thing::Skill, .id = skill.id, .uid = uid};
  const ThingLook look = lookOf(thing);
  showThing(m_pSpriteSkillNode, thing);
  m_Name->setText(formatText("%s Lv.%d", look.name, skill.level));
  m_Name->setColor(nameColor(look));
  m_Cost->setText(formatText("%s:%d", GameString(texts::cost), skill.cost));
  m_Description->setText(skill.description);
}

void SkillRow::showNote(const std::string& note) { m_Cost->setText(note); }

void SkillRow::showOwner(const std::string& heroName) { m_Description->setText(GameString(texts::owner) + heroName); }

// Reads the player's level only during the call, so a row that stays open keeps its old text and
// colour until this runs again.
void SkillRow::showRequiredLevel(int level) {
  const bool isReached = isLevelReached(level);
  if (isReached) {
    setText(m_OpenLevel, texts::isOpen);
  } else {
    setText(m_OpenLevel, texts::levelNeeded, level);
  }
  setGreenOrRed(m_OpenLevel, isReached);
}

// The bound is inclusive: for a required level of 10, a player at level 10 passes and one at level
// 9 doesn't.
bool SkillRow::isLevelReached(int level) { return Data::g_player.level >= level; }

}  // namespace Halvorn
