/*
 * Fills in the report of one attack, then animates it and leaves it to remove itself.
 */
#include "Classes/UI/Events/BossHurtLayer.h"

#include "Classes/Base/ScreenTools.h"
#include "Classes/Core/Strings.h"

namespace Halvorn {

void CBossHurtLayer::updateValue(const std::string& name, int damage) {
  using namespace engine::act;
  constexpr float kNameWidth = 140;  // points, before the animation enlarges the name
  m_pTtfName->setText(name);
  shrinkToWidth(m_pTtfName, kNameWidth);
  m_pTtfDamage->setText(formatText("－%d", damage));

  // Growing and shrinking take 0.5 s each, so the report rests at normal size for its last second.
  constexpr float kSecondsPerStep = 0.5f, kLargestScale = 1.5f, kSecondsShown = 2;
  run(sequence(scaleTo(kSecondsPerStep, kLargestScale), scaleTo(kSecondsPerStep, 1)));
  delayRemove(kSecondsShown);
}

}  // namespace Halvorn
