#pragma once

#include "Classes/Base/GameLayer.h"

namespace Halvorn {

// The free meal, a tab of the activity centre. Every player can have this meal at noon and in the evening.
class CChickenLayer : public CGameLayer {
 public:
  CChickenLayer();
  void updateLayer() override;

 private:
  // Visible while a meal is ready: the button that claims the meal, and a picture of a bottle.
  Part<engine::Node> m_pBtnEatChicken{this, "m_pBtnEatChicken"};
  Part<engine::Node> m_pBtnBottle{this, "m_pBtnBottle"};

  // Visible while no meal is ready: a disabled button.
  Part<engine::Node> m_pClosed{this, "m_pClosed"};
};

}  // namespace Halvorn
