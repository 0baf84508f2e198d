#pragma once

#include "Classes/Base/GameLayer.h"
#include "engine/Sprite.h"

namespace Halvorn {

// A flash over everything that tells of a new level. Touches pass through it.
class CLevelUpLayer : public CGameLayer {
 public:
  void onEnter() override;

 private:
  Part<engine::Sprite> m_pLight{this, "m_pLight"};
  Part<engine::Sprite> m_lbLevelUp{this, "m_lbLevelUp"};
};

}  // namespace Halvorn
