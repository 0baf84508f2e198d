#pragma once

#include "Classes/Base/GameLayer.h"
#include "Classes/GameLogic/Records.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// Base class of the two screens that show one heart method: a row of a list, and a slot of a hero. Both of their
// layouts have the five nodes below.
class HeartMethodCell : public CGameLayer {
 public:
  // Does nothing if the configuration lacks the method.
  void showMethod(const GameNet::_SoulMethod& method);

 private:
  Part<engine::Sprite> m_pMethodIcon{this, "m_pMethodIcon"};
  Part<engine::Sprite> m_pQuality{this, "m_pQuality"};  // frame of the icon
  Part<engine::Label> m_pHeartName{this, "m_pHeartName"};
  Part<engine::Label> m_pLevel{this, "m_pLevel"};
  Part<engine::Label> m_pPropertyName{this, "m_pPropertyName"};  // bonus for the hero
};

}  // namespace Halvorn
