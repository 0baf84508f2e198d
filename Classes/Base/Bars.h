#pragma once

#include "Classes/Base/GameLayer.h"

// Interfaces through which the root scene controls the bars that all pages share. Their classes are in Classes/UI/Hub.
// The fourth bar, the news line at the top edge, needs no interface.
namespace Halvorn {

// Bar at the bottom edge with the tabs of the main pages.
class BottomBar : public CGameLayer {
 public:
  virtual void highlightBtn(int tab) = 0;
  // Updates the markers on the tabs.
  virtual void UpdateBlinkEfect() = 0;
  void updateLayer() override { UpdateBlinkEfect(); }
};

// Card with the player's portrait, name, level and currencies, at the top of the hub.
class PlayerCard : public CGameLayer {
 public:
  // Mode 0 shows the card, mode 1 hides it.
  virtual void ChangeShowMode(int mode) = 0;
};

// Bar with the page's title and the player's currencies.
class CurrencyBar : public CGameLayer {
 public:
  // Shows the player's name, VIP level, ingots and silver.
  virtual void UpdateRoleInfo() = 0;
  void updateLayer() override { UpdateRoleInfo(); }
  // Sets the page's title.
  virtual void updateLabelInfo(int titleText) = 0;
  // Puts the contents higher or, if `isCompact`, lower.
  virtual void updateBgAndPosition(bool isCompact) = 0;
};

}  // namespace Halvorn
