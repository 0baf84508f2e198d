#include "Classes/UI/Events/BossHurtLayer.h"

#include "Classes/Base/ScreenTools.h"
#include "Classes/Core/Strings.h"

namespace Halvorn {

void CBossHurtLayer::updateValue(const std::string& name, int damage) {
  using namespace engine::act;
  constexpr float kNameWidth = 140;  // the animation enlarges the name to 1.5 times this width
  m_pTtfName->setText(name);
  shrinkToWidth(m_pTtfName, kNameWidth);
  m_pTtfDamage->setText(formatText("－%d", damage));

  run(sequence(scaleTo(0.5f, 1.5f), scaleTo(0.5f, 1)));
  delayRemove(2);
}

}  // namespace Halvorn
