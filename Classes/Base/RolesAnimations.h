#pragma once

#include <cstdint>
#include <map>
#include <string>

namespace Halvorn {

// Names of the animations in a hero's skeleton: one for each movement, and one for each skill.
struct RoleAnimations {
  std::string stand = "stand";
  std::string attack = "attack";
  std::string death = "death";
  std::string hurt = "hurt";
  std::string jumping = "jumping";

  std::map<int32_t, std::string> skills;  // animation names by skill id
  std::string skill = "skill";            // animation of all other skills
};

// The animation names of all heroes. Most heroes have the default names.
class RolesAnimations {
 public:
  static RolesAnimations& getInstance();
  const RoleAnimations& getRoleAnimations(int32_t heroId);

  // --- Nobody calls this yet

  const std::string& getSkillAnimationStrByRoleIdAndSkillId(int32_t heroId, int32_t skillId);

 private:
  RolesAnimations();
  std::map<int32_t, RoleAnimations> namesByHeroId_;
};

}  // namespace Halvorn
