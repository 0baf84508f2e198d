/*
 * Fills in the reward's name and its count, such as "x3", and starts a background rotation whose
 * full turns repeat without a jump.
 */
#include "Classes/UI/Events/HongbaoResultLayer.h"

#include "Classes/Core/Strings.h"

namespace Halvorn {

void CHongbaoResultLayer::Initialize(const std::string& rewardName, uint32_t count) {
  using namespace engine::act;
  constexpr float kSecondsPerTurn = 5;
  m_pTtfName->setText(rewardName);
  m_pTtfNum->setText(formatText("x%u", count));
  m_pRotateBg->run(forever(rotateBy(kSecondsPerTurn, 360)));
}

}  // namespace Halvorn
