#pragma once

#include "Classes/Base/GameLayer.h"
#include "engine/Sprite.h"

namespace Halvorn {

// A flash over everything that tells of a new level. Any touch ends it, and still reaches what lies below.
class CLevelUpLayer : public CGameLayer {
 public:
  void onEnter() override;
  bool onTouchBegan(engine::Touch&) override;

 private:
  Part<engine::Sprite> m_pLight{this, "m_pLight"};
  Part<engine::Sprite> m_lbLevelUp{this, "m_lbLevelUp"};
};

}  // namespace Halvorn
