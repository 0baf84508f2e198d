#include "Classes/Base/LimitTipsLayer.h"

#include "Classes/Base/ScreenTools.h"

namespace Halvorn {

const Binding& CLimitTipsLayer::binding() const {
  static const Binding table = Bind<CLimitTipsLayer>()
                                   .member("m_BtnClose", &CLimitTipsLayer::m_BtnClose)
                                   .member("m_TipsInfo", &CLimitTipsLayer::m_TipsInfo)
                                   .tap(&CLimitTipsLayer::m_BtnClose, &CLimitTipsLayer::close);
  return table;
}

void CLimitTipsLayer::Initialize(Kind kind) {
  constexpr uint32_t kReached = 269, kFirstKind = 530;
  setText(m_TipsInfo, kReached, GameString(kFirstKind + kind));
}

}  // namespace Halvorn
