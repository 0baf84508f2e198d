#pragma once

#include "Classes/Base/GameLayer.h"
#include "engine/Sprite.h"

namespace Halvorn {

class CLevelUpLayer;
inline CLevelUpLayer* g_pLevelUpLayer = nullptr;

// A short flash above all screens that announces a new level. Any touch removes the flash, and still reaches the screen
// below it.
class CLevelUpLayer : public CGameLayer {
 public:
  void onEnter() override;
  bool onTouchBegan(engine::Touch&) override;

 private:
  GlobalScreenPointer<CLevelUpLayer> globalPointer_{g_pLevelUpLayer, this};
  Part<engine::Sprite> m_pLight{this, "m_pLight"};
  Part<engine::Sprite> m_lbLevelUp{this, "m_lbLevelUp"};
};

// Shows the flash for a new level as soon as nothing else needs the player's attention. If the report of the new level
// (CPlayerShengJiLayer) opens in the meantime, the flash isn't shown.
void flashNewLevel();

// Removes the flash for a new level if it is shown. If it still has to wait, cancels it.
void cancelNewLevelFlash();

}  // namespace Halvorn
