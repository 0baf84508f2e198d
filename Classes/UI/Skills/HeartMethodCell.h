#pragma once

#include "Classes/Base/GameLayer.h"
#include "Classes/GameLogic/Records.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// Base class of everything that shows a heart method. The layouts have these five nodes, and each adds others.
class HeartMethodCell : public CGameLayer {
 public:
  void showMethod(const GameNet::_SoulMethod& method);

 private:
  Part<engine::Sprite> m_pMethodIcon{this, "m_pMethodIcon"};
  Part<engine::Sprite> m_pQuality{this, "m_pQuality"};  // frame of the icon
  Part<engine::Label> m_pHeartName{this, "m_pHeartName"};
  Part<engine::Label> m_pLevel{this, "m_pLevel"};
  Part<engine::Label> m_pPropertyName{this, "m_pPropertyName"};  // bonus at the present level
};

}  // namespace Halvorn
