#pragma once

#include "Classes/Base/GameLayer.h"

namespace Halvorn {

// Base class of three tabs of the adventure hub: the rush river, the dreamland and the valley.
//
// Such a tab first shows its entrance, which is a picture with a button. If the player has the required level, a tap on
// the button replaces the entrance with the adventure itself.
class AdventureTab : public CGameLayer {
 protected:
  explicit AdventureTab(int requiredLevel);

  // Returns whether the tab shows the adventure itself, and not the entrance.
  bool isEntered() const { return m_pInside->isVisible(); }
  void showEntrance();

  // Returns whether the player meets the adventure's further conditions, besides the level. If he doesn't, shows a tip
  // with the reason.
  virtual bool requireEntry() { return true; }
  // Called when the player has entered, just before updateLayer.
  virtual void onEntered() {}

 private:
  void enter(int requiredLevel);

  Part<engine::Node> m_pEntry{this, "m_pEntry"};    // the entrance
  Part<engine::Node> m_pInside{this, "m_pInside"};  // the adventure itself
};

// Returns whether the player has reached the level. If he hasn't, shows a tip with the level.
bool requirePlayerLevel(int level);

// Returns whether the first four heroes of the lineup are different, as the battles of the three adventures require. If
// a hero is there twice, shows a tip.
bool requireDifferentHeroes();

}  // namespace Halvorn
