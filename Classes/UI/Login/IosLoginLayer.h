#pragma once

#include "Classes/Base/GameLayer.h"
#include "engine/Sprite.h"

namespace Halvorn {

// Page with clouds that drift over a picture, and with a login button that does nothing yet. When the page is created,
// the game's notice opens above it.
class CIosLoginLayer : public CGameLayer {
 public:
  CIosLoginLayer();
  void onNodeLoaded() override;
  void onEnter() override;
  void update(float dt) override;  // moves the clouds

 private:
  Parts<engine::Sprite, 4> clouds_{this, "m_pSpriteCloud"};
};

}  // namespace Halvorn
