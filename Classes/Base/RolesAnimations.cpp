/*
 * Looks up which animation a hero plays, in one shared table that starts with skill names for
 * three heroes and grows when other ids are asked for.
 */
#include "Classes/Base/RolesAnimations.h"

namespace Halvorn {

RolesAnimations& RolesAnimations::getInstance() {
  static RolesAnimations animations;
  return animations;
}

// The heroes 1 to 3 are the lead heroes.
RolesAnimations::RolesAnimations() {
  namesByHeroId_[1].skills = {{100, "attack_2"},   {101, "spell_1"},  {102, "spell_1"},    {103, "earthshock"},
                              {104, "spell_1"},    {105, "attack_4"}, {106, "earthshock"}, {107, "attack_3"},
                              {108, "throwstone"}, {109, "warroar"}};
  // Copies the map, so this has to come after the entries of hero 1.
  namesByHeroId_[2].skills = namesByHeroId_[1].skills;
  namesByHeroId_[3].skills = {{120, "attack_3"}, {121, "attack_1"}, {122, "spell_1"}, {123, "spell_2"},
                              {124, "spell_3"},  {125, "spell_1"},  {126, "spell_3"}, {127, "spell_1"}};
}

// Adds the default names for a hero who isn't in the map yet.
const RoleAnimations& RolesAnimations::getRoleAnimations(int32_t heroId) { return namesByHeroId_[heroId]; }

const std::string& RolesAnimations::getSkillAnimationStrByRoleIdAndSkillId(int32_t heroId, int32_t skillId) {
  const RoleAnimations& role = getRoleAnimations(heroId);
  // Skill 103 of hero 1 gives "earthshock". Skill 120 isn't in his map, so he gets the general
  // name "skill".
  const auto skill = role.skills.find(skillId);
  return skill == role.skills.end() ? role.skill : skill->second;
}

}  // namespace Halvorn
