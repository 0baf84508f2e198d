#pragma once

#include "Classes/Base/GameLayer.h"
#include "engine/Label.h"

namespace Halvorn {

struct SKillBaseData;

// A skill in a list, as all lists of carried skills show it: picture, name, what it costs and does, and from which
// level its place is open. SkillRow.layout has these parts.
class SkillRow : public CGameLayer {
 public:
  // Of one that the player has, a tap also tells the experience.
  void showSkill(const SKillBaseData& skill, uint64_t own = 0);
  void showNote(const std::string& note);   // in place of the cost
  void showOwner(const std::string& hero);  // in place of what it does
  void showOpening(int level);              // green when the player has it
  static bool isOpen(int level);

 protected:
  Part<engine::Node> m_pSpriteSkillNode{this, "m_pSpriteSkillNode"};
  Part<engine::Label> m_Name{this, "m_Name"}, m_Cost{this, "m_Cost"}, m_Description{this, "m_Description"},
      m_OpenLevel{this, "m_OpenLevel"};
};

}  // namespace Halvorn
