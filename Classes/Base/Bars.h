#pragma once

#include "Classes/Base/GameLayer.h"

// Interfaces through which the root scene controls three of the bars that all pages share. Their classes are in
// Classes/UI/Hub. The fourth bar, the news line at the top edge, is a plain CGameLayer.
namespace Halvorn {

// Bar at the bottom edge with the tabs of the main pages.
class BottomBar : public CGameLayer {
 public:
  // Highlights a tab.
  virtual void highlightBtn(int tab) = 0;
  // Updates the markers on the tabs.
  virtual void UpdateBlinkEfect() = 0;
  void updateLayer() override { UpdateBlinkEfect(); }
};

// Card with the player's portrait, name, level and currencies, at the top of the hub.
class PlayerCard : public CGameLayer {
 public:
  // Shows the card in mode 0, and hides it in mode 1. Ignores other modes.
  virtual void ChangeShowMode(int mode) = 0;
};

// Bar with the page's title and the player's currencies.
class CurrencyBar : public CGameLayer {
 public:
  // Shows the player's name, VIP level, ingots and silver.
  virtual void UpdateRoleInfo() = 0;
  void updateLayer() override { UpdateRoleInfo(); }
  // Sets the page's title to a text of the string table.
  virtual void updateLabelInfo(int titleText) = 0;
  // Puts the contents 25 points lower if `isCompact` is true.
  virtual void updateBgAndPosition(bool isCompact) = 0;
};

}  // namespace Halvorn
