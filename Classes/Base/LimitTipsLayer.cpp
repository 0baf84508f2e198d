#include "Classes/Base/LimitTipsLayer.h"

#include "Classes/Base/ScreenTools.h"

namespace Halvorn {

void CLimitTipsLayer::Initialize(Kind kind) {
  constexpr uint32_t kReached = 269, kFirstKind = 530;
  playClickSound();
  setText(m_TipsInfo, kReached, GameString(kFirstKind + kind));
}

}  // namespace Halvorn
