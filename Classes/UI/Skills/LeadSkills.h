#pragma once

#include "Classes/GameLogic/GameObject.h"

namespace Halvorn {

struct _SHeroSkillBaseData;

// What the lead hero has learnt of all that he can learn. All levels of a skill are one family.
bool isOfFamily(const Data::CSkill& skill, const _SHeroSkillBaseData& row);
// The player's own skill that the row stands for: the plain one, or from level 50 on what has become of it.
const Data::CSkill* learntSkill(const _SHeroSkillBaseData& row);
// It stands for such a row, now or from level 50 on: nobody gives it back to him.
bool isLearnt(const Data::CSkill& skill);

}  // namespace Halvorn
