#pragma once

#include <cstdint>
#include <map>
#include <string>

namespace Halvorn {

// Names of the animations in a hero's skeleton, by what the hero does.
struct RoleAnimations {
  std::string stand = "stand";
  std::string attack = "attack";
  std::string death = "death";
  std::string hurt = "hurt";
  std::string jumping = "jumping";

  std::map<int32_t, std::string> skills;  // by skill id
  std::string skill = "skill";            // for all other skills
};

// The animation names of all heroes.
class RolesAnimations {
 public:
  static RolesAnimations& getInstance();

  // A hero without an entry has the default names.
  const RoleAnimations& getRoleAnimations(int32_t heroId);
  const std::string& getSkillAnimationStrByRoleIdAndSkillId(int32_t heroId, int32_t skillId);

 private:
  RolesAnimations();
  std::map<int32_t, RoleAnimations> roles_;  // by hero id
};

}  // namespace Halvorn
