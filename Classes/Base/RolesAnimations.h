#pragma once

#include <cstdint>
#include <map>
#include <string>

namespace Halvorn {

// Which animations of a hero's skeleton show what the hero does.
struct RoleAnimations {
  std::map<int32_t, std::string> skills;  // those of single skills
  std::string stand = "stand";
  std::string attack = "attack";
  std::string death = "death";
  std::string hurt = "hurt";
  std::string jumping = "jumping";
  std::string skill = "skill";  // of all other skills
};

class RolesAnimations {
 public:
  static RolesAnimations& getInstance();

  // Heroes that nobody has described move like all others.
  const RoleAnimations& getRoleAnimations(int32_t heroId);
  const std::string& getSkillAnimationStrByRoleIdAndSkillId(int32_t heroId, int32_t skillId);

 private:
  RolesAnimations();
  std::map<int32_t, RoleAnimations> roles_;
};

}  // namespace Halvorn
