#pragma once

#include <string>

#include "Classes/Data/SkillTables.h"
#include "Classes/GameLogic/GameObject.h"

// The skills that the lead hero can learn, and those that he has learned.
//
// Each level of a skill has an id and a table row of its own. All levels of one skill are a *family*. The player can
// own several copies of a skill, with different levels. The lead hero uses only the *best copy*, so the player can feed
// the other copies to other skills. Copies that partners use are ignored here.
namespace Halvorn {

struct _SHeroSkillBaseData;  // a skill that a hero can learn
struct SItemBaseData;

// --- Skill families ---

// Returns whether the lead hero can learn a skill, at any level.
bool leadHeroCanLearn(const SKillBaseData& skill);

// Returns whether a copy and a learnable skill belong to the same family.
bool isOfFamily(const Data::CSkill& copy, const _SHeroSkillBaseData& learnable);

// --- Best copies ---

// Both functions return the player's best copy of a skill, at any level, or null if he has none.
const Data::CSkill* findBestCopy(const SKillBaseData& skill);
const Data::CSkill* findBestCopy(const _SHeroSkillBaseData& learnable);

// Returns whether the player's best copy has at least the level of `skill`.
bool isLevelLearned(const SKillBaseData& skill);

// Returns whether this copy is the best one of a skill that the lead hero can learn. If the player feeds such a copy to
// another skill, the lead hero loses the skill or falls back to a lower level.
bool isBestCopy(const Data::CSkill& copy);

// --- Skill books ---

// Returns a text with the skill and the level that a book teaches. The text also says whether the lead hero has learned
// this level already.
std::string formatTaughtSkill(const SItemBaseData& book);

}  // namespace Halvorn
