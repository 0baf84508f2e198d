#pragma once

#include <cstdint>

#include "Classes/Base/Popups.h"
#include "engine/Label.h"

namespace Halvorn {

// Popup that tells the player that he has no room for more items, equipment, skills or heroes:
//
//   openPopup<CLimitTipsLayer>(CLimitTipsLayer::Skills);
class CLimitTipsLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/LimitTipsLayer.layout", .at = engine::Point{0, 250}};
  enum Kind : uint8_t { Items, Equipment, Skills, Heroes };

  void Initialize(Kind kind);

 private:
  Part<engine::Label> m_TipsInfo{this, "m_TipsInfo"};
};

}  // namespace Halvorn
