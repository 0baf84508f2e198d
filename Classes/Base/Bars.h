#pragma once

#include "Classes/Base/GameLayer.h"

// The shared bars as the root scene knows them. Their screens stand in Classes/UI/Hub; the fourth bar, the running text
// at the very top, is asked for nothing.
namespace Halvorn {

class BottomBar : public CGameLayer {
 public:
  virtual void highlightBtn(int button) = 0;
  virtual void UpdateBlinkEfect() = 0;
  void updateLayer() override { UpdateBlinkEfect(); }
};

class PlayerCard : public CGameLayer {
 public:
  virtual void ChangeShowMode(int mode) = 0;
};

class CurrencyBar : public CGameLayer {
 public:
  virtual void UpdateRoleInfo() = 0;
  void updateLayer() override { UpdateRoleInfo(); }
  virtual void updateLabelInfo(int titleText) = 0;
  virtual void updateBgAndPosition(bool compact) = 0;
};

}  // namespace Halvorn
