#pragma once

#include "Classes/Base/GameLayer.h"
#include "engine/Sprite.h"

namespace Halvorn {

class CLevelUpLayer;
inline CLevelUpLayer* g_pLevelUpLayer = nullptr;

// A flash over everything that tells of a new level. Any touch ends it, and still reaches what lies below.
class CLevelUpLayer : public CGameLayer {
 public:
  void onEnter() override;
  bool onTouchBegan(engine::Touch&) override;

 private:
  GlobalScreenPointer<CLevelUpLayer> globalPointer_{g_pLevelUpLayer, this};
  Part<engine::Sprite> m_pLight{this, "m_pLight"};
  Part<engine::Sprite> m_lbLevelUp{this, "m_lbLevelUp"};
};

// Shows it for four seconds, once what brought the new level has been told.
void flashNewLevel();
void forgetNewLevel();

}  // namespace Halvorn
