#pragma once

#include <array>

#include "Classes/Base/GameLayer.h"
#include "engine/Sprite.h"

namespace Halvorn {

// Clouds drift over the picture of the login; the server's notice lies above.
class CIosLoginLayer : public CGameLayer {
 public:
  CIosLoginLayer();
  void onNodeLoaded() override;
  void onEnter() override;
  void update(float dt) override;

 private:
  Parts<engine::Sprite, 4> clouds_{this, "m_pSpriteCloud"};
};

}  // namespace Halvorn
