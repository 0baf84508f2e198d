#include "Classes/Base/LimitTipsLayer.h"

#include "Classes/Base/ScreenTools.h"

namespace Halvorn {

void CLimitTipsLayer::Initialize(Kind kind) {
  constexpr uint32_t kIsFull = 269;     // the text has a placeholder for the name of the kind
  constexpr uint32_t kFirstKind = 530;  // the names of the kinds are consecutive texts
  playClickSound();
  setText(m_TipsInfo, kIsFull, GameString(kFirstKind + kind));
}

}  // namespace Halvorn
