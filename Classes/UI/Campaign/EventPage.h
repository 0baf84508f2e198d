#pragma once

#include "Classes/Base/GameLayer.h"

namespace Halvorn {

// A page of the adventure hub. At first it shows a picture with a way in, which asks for a level; behind that is the
// event itself.
class EventPage : public CGameLayer {
 protected:
  explicit EventPage(int level);

  bool isInside() const { return m_pInside->isVisible(); }
  void showPicture();
  // What else is asked of the player; the answer says why not, with a tip.
  virtual bool mayEnter() { return true; }
  virtual void entered() {}

 private:
  Part<engine::Node> m_pEntry{this, "m_pEntry"};
  Part<engine::Node> m_pInside{this, "m_pInside"};
};

// Whether the player has reached the level. If not, a tip says so.
bool hasLevel(int level);
// Whether the lineup can go into an adventure, where nobody fights twice. If not, a tip says so.
bool canLineupFight();

}  // namespace Halvorn
