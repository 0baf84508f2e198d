#pragma once

#include <string>

#include "Classes/Data/SkillTables.h"
#include "Classes/GameLogic/GameObject.h"

// The skills that the lead hero can learn, and those that he has learned.
//
// Each level of a skill has an id and a table row of its own. All levels of a skill are one *family*. The player can
// own several copies of a skill, with different levels. Only the *best copy* counts: the lead hero uses this one, and
// the others are food for skills. Copies that partners use don't count.
namespace Halvorn {

struct _SHeroSkillBaseData;
struct SItemBaseData;

// --- Families ---

// Returns whether the lead hero can learn a skill. Its level doesn't matter.
bool canLearn(const SKillBaseData& skill);

// Returns whether a skill belongs to the family of a table row. The row is one of those for the lead hero.
bool isOfFamily(const Data::CSkill& skill, const _SHeroSkillBaseData& row);

// --- Best copies ---

// Both functions return the player's best copy of a skill, or null if he has none.
const Data::CSkill* furthestOfFamily(const SKillBaseData& skill);
const Data::CSkill* learntSkill(const _SHeroSkillBaseData& row);

// Returns whether the player's best copy has at least the level of this row.
bool isKnown(const SKillBaseData& skill);

// Returns whether this is the best copy of a skill that the lead hero can learn. The player is asked before he feeds
// such a copy to another skill.
bool isLearnt(const Data::CSkill& skill);

// Returns a text that names the skill and the level that a skill book teaches. The text also says whether the player
// knows this already.
std::string taughtBy(const SItemBaseData& book);

}  // namespace Halvorn
