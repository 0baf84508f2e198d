#pragma once

#include <string>

#include "Classes/Base/Popups.h"
#include "engine/Label.h"

namespace Halvorn {

// The popup with the share that the player has grabbed from a red packet of the activity centre. A tap anywhere closes
// it.
class CHongbaoResultLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/Active/HongbaoResult.layout"};

  void Initialize(const std::string& rewardName, uint32_t count);
  void onTouchEnded(engine::Touch&) override { removeFromParent(); }

 private:
  Part<engine::Node> m_pRotateBg{this, "m_pRotateBg"};  // rays of light
  Part<engine::Label> m_pTtfName{this, "m_pTtfName"};
  Part<engine::Label> m_pTtfNum{this, "m_pTtfNum"};
};

}  // namespace Halvorn
