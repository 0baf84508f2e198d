#pragma once

#include "Classes/Base/GameLayer.h"

namespace Halvorn {

// At noon and in the evening there is a free meal.
class CChickenLayer : public CGameLayer {
 public:
  CChickenLayer();
  void updateLayer() override;

 private:
  Part<engine::Node> m_pBtnEatChicken{this, "m_pBtnEatChicken"};
  Part<engine::Node> m_pBtnBottle{this, "m_pBtnBottle"};
  Part<engine::Node> m_pClosed{this, "m_pClosed"};
};

}  // namespace Halvorn
