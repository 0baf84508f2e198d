#include "Classes/UI/Events/ChickenLayer.h"

#include "Classes/GameLogic/State/Events.h"
#include "Classes/Requests/Activities.h"

namespace Halvorn {

CChickenLayer::CChickenLayer() {
  onClick("OnBtn_EatChicken", [](engine::Node*) { GameNet::eatMeal(); });
}

void CChickenLayer::updateLayer() {
  const bool isServed = Data::g_events.CanEatChicken;
  m_pBtnEatChicken->setVisible(isServed);
  m_pBtnBottle->setVisible(isServed);
  m_pClosed->setVisible(!isServed);
}

}  // namespace Halvorn
