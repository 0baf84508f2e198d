#include "Classes/UI/Battle/LevelUpLayer.h"

#include "Classes/Base/Sound.h"
#include "engine/Actions.h"

namespace Halvorn {

void CLevelUpLayer::onEnter() {
  CGameLayer::onEnter();
  enableTouch();
  using namespace engine::act;
  Sound::playEffect("sound/s_use_prop.mp3");
  m_pLight->run(forever(rotateBy(5, -360)));
  m_lbLevelUp->setScale(0.1f);
  m_lbLevelUp->run(sequence(scaleTo(0.25f, 1.5f), delay(0.5f), scaleTo(0.25f, 1)));
}

bool CLevelUpLayer::onTouchBegan(engine::Touch&) {
  removeFromParent();
  return false;
}

}  // namespace Halvorn
