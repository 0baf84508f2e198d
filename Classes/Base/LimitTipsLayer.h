#pragma once

#include <cstdint>

#include "Classes/Base/Popups.h"
#include "engine/Button.h"
#include "engine/Label.h"

namespace Halvorn {

// Tells the player that something is full: openPopup<CLimitTipsLayer>(CLimitTipsLayer::Skills).
class CLimitTipsLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.interfaceId = 95, .at = engine::Point{0, 250}};
  enum Kind : uint8_t { Items, Equipment, Skills, Heroes };

  CLimitTipsLayer();
  void Initialize(Kind kind);

 private:
  void close() { removeFromParent(); }

  Part<engine::Button> m_BtnClose{this, "m_BtnClose"};
  Part<engine::Label> m_TipsInfo{this, "m_TipsInfo"};
};

}  // namespace Halvorn
