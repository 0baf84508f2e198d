#pragma once

#include <string>

#include "Classes/Base/Popups.h"
#include "engine/Label.h"

namespace Halvorn {

// What the player has got out of a red packet. Any touch closes it.
class CHongbaoResultLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/Active/HongbaoResult.layout"};

  void Initialize(const std::string& thing, uint32_t amount);
  void onTouchEnded(engine::Touch&) override { removeFromParent(); }

 private:
  Part<engine::Node> m_pRotateBg{this, "m_pRotateBg"};
  Part<engine::Label> m_pTtfName{this, "m_pTtfName"};
  Part<engine::Label> m_pTtfNum{this, "m_pTtfNum"};
};

}  // namespace Halvorn
