#include "Classes/UI/Events/HongbaoResultLayer.h"

#include "Classes/Core/Strings.h"

namespace Halvorn {

void CHongbaoResultLayer::Initialize(const std::string& thing, uint32_t amount) {
  using namespace engine::act;
  m_pTtfName->setText(thing);
  m_pTtfNum->setText(formatText("x%u", amount));
  m_pRotateBg->run(forever(rotateBy(5, 360)));
}

}  // namespace Halvorn
