#pragma once

#include <string>

#include "Classes/Data/SkillTables.h"
#include "Classes/GameLogic/GameObject.h"

namespace Halvorn {

struct _SHeroSkillBaseData;
struct SItemBaseData;

// What the lead hero has learnt of all that he can learn. All levels of a skill are one family, and of its copies the
// furthest counts: he carries that one, and the others are food.
bool isOfFamily(const Data::CSkill& skill, const _SHeroSkillBaseData& row);
// The furthest that no partner holds; none when the player has none.
const Data::CSkill* furthestOfFamily(const SKillBaseData& family);
const Data::CSkill* learntSkill(const _SHeroSkillBaseData& row);
bool canLearn(const SKillBaseData& skill);  // it is of such a family
bool isKnown(const SKillBaseData& skill);   // he has it, as far as that or further
std::string taughtBy(const SItemBaseData& book);
bool isLearnt(const Data::CSkill& skill);  // it is the furthest of such a family: nobody gives it back to him

}  // namespace Halvorn
