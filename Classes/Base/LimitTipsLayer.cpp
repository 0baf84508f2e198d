#include "Classes/Base/LimitTipsLayer.h"

#include "Classes/Base/ScreenTools.h"

namespace Halvorn {

CLimitTipsLayer::CLimitTipsLayer() {
  onTap(m_BtnClose, &CLimitTipsLayer::close);
  enableTouch(-2047, true);
}

void CLimitTipsLayer::Initialize(Kind kind) {
  constexpr uint32_t kReached = 269, kFirstKind = 530;
  click();
  setText(m_TipsInfo, kReached, GameString(kFirstKind + kind));
}

}  // namespace Halvorn
