#pragma once

#include <cstdint>
#include <string>

#include "Classes/Base/GameLayer.h"
#include "engine/Label.h"

namespace Halvorn {

struct SKillBaseData;

// Base class of rows that show a skill. The layouts of these rows include SkillRow.layout, which has the nodes for the
// icon, the name, the cost and the description. Each layout adds a label for the required level, and its own buttons.
class SkillRow : public CGameLayer {
 public:
  // Shows a skill. `uid` is the unique id of the player's own skill, or 0 if he doesn't have the skill. A tap on the
  // icon opens the skill's information, which includes the experience of the player's own skill.
  void showSkill(const SKillBaseData& skill, uint64_t uid);

  // Shows a text in place of the cost.
  void showNote(const std::string& note);
  // Shows the hero who has the skill, in place of the description.
  void showOwner(const std::string& heroName);

  // Shows the player level that the row's skill or slot requires. If the player has this level, shows "open" instead.
  void showRequiredLevel(int level);
  // Returns whether the player has at least this level.
  static bool isLevelReached(int level);

 protected:
  Part<engine::Node> m_pSpriteSkillNode{this, "m_pSpriteSkillNode"};  // icon
  Part<engine::Label> m_Name{this, "m_Name"};
  Part<engine::Label> m_Cost{this, "m_Cost"};
  Part<engine::Label> m_Description{this, "m_Description"};
  Part<engine::Label> m_OpenLevel{this, "m_OpenLevel"};  // required player level
};

}  // namespace Halvorn
