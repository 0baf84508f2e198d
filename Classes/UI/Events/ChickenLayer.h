#pragma once

#include "Classes/Base/GameLayer.h"

namespace Halvorn {

// Tab of the activity centre for the free meal, which every player can have at noon and in the evening.
class CChickenLayer : public CGameLayer {
 public:
  CChickenLayer();
  void updateLayer() override;

 private:
  // Visible while a meal is ready: the button, and a picture of a bottle.
  Part<engine::Node> m_pBtnEatChicken{this, "m_pBtnEatChicken"};
  Part<engine::Node> m_pBtnBottle{this, "m_pBtnBottle"};

  // Visible at other times: a disabled button.
  Part<engine::Node> m_pClosed{this, "m_pClosed"};
};

}  // namespace Halvorn
