#pragma once

#include <cstdint>
#include <string>

#include "Classes/Base/GameLayer.h"
#include "engine/Label.h"

namespace Halvorn {

struct SKillBaseData;

// Base class of rows with a skill: its icon, name, cost and description. The layout of a row includes SkillRow.layout,
// which has these four nodes, and adds its own buttons.
class SkillRow : public CGameLayer {
 public:
  // Shows a skill. `uid` is the skill's unique id if the player has it, or 0. With it, a tap on the icon also shows the
  // skill's experience.
  void showSkill(const SKillBaseData& skill, uint64_t uid);

  // Shows a text in place of the cost.
  void showNote(const std::string& note);
  // Shows the hero who has the skill, in place of the description.
  void showOwner(const std::string& heroName);

  // Shows that something opens at a player level, or that it is open. Only works in rows whose layout has m_OpenLevel.
  void showRequiredLevel(int level);
  // Returns whether the player has reached a level.
  static bool isLevelReached(int level);

 protected:
  Part<engine::Node> m_pSpriteSkillNode{this, "m_pSpriteSkillNode"};  // icon
  Part<engine::Label> m_Name{this, "m_Name"};
  Part<engine::Label> m_Cost{this, "m_Cost"};
  Part<engine::Label> m_Description{this, "m_Description"};
  Part<engine::Label> m_OpenLevel{this, "m_OpenLevel"};
};

}  // namespace Halvorn
