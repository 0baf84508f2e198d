#pragma once

#include "Classes/Base/GameLayer.h"

namespace Halvorn {

// Base class of three tabs of the adventure hub: the rush river, the dreamland and the valley.
//
// Such a tab first shows its entrance, which is a picture with a button. The button replaces the entrance by the
// adventure itself, if the player has the required level.
class AdventureTab : public CGameLayer {
 protected:
  explicit AdventureTab(int requiredLevel);

  // Returns whether the tab shows the adventure itself.
  bool isEntered() const { return m_pInside->isVisible(); }
  void showEntrance();

  // Returns whether a player who has the required level can enter. If he can't, shows a tip with the reason.
  virtual bool requireEntry() { return true; }
  // Called when the player has entered, just before updateLayer.
  virtual void onEntered() {}

 private:
  void enter(int requiredLevel);

  Part<engine::Node> m_pEntry{this, "m_pEntry"};
  Part<engine::Node> m_pInside{this, "m_pInside"};
};

// Returns whether the player has reached the level. If he hasn't, shows a tip with the level.
bool requirePlayerLevel(int level);

// Returns whether the first four heroes of the lineup are different, as the battles of these adventures require. If one
// of them is there twice, shows a tip.
bool requireDifferentHeroes();

}  // namespace Halvorn
