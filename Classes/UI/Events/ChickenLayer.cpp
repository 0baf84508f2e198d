/*
 * Switches between the claimable and the closed look by a single flag; a tap only calls eatMeal,
 * and the look changes when updateLayer runs again.
 */
#include "Classes/UI/Events/ChickenLayer.h"

#include "Classes/GameLogic/State/Events.h"
#include "Classes/Requests/Activities.h"

namespace Halvorn {

CChickenLayer::CChickenLayer() {
  onClick("OnBtn_EatChicken", [](engine::Node*) { GameNet::eatMeal(); });
}

void CChickenLayer::updateLayer() {
  const bool isMealReady = Data::g_events.CanEatChicken;
  m_pBtnEatChicken->setVisible(isMealReady);
  m_pBtnBottle->setVisible(isMealReady);
  m_pClosed->setVisible(!isMealReady);
}

}  // namespace Halvorn
