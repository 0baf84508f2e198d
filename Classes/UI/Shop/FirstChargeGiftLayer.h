#pragma once

#include <array>

#include "Classes/Base/GameLayer.h"
#include "engine/Button.h"
#include "engine/Label.h"

namespace Halvorn {

// A tab of the activity centre: the gift that comes once, with the first recharge.
class CFirstChargeGiftLayer : public CGameLayer {
 public:
  CFirstChargeGiftLayer();
  void onNodeLoaded() override;
  void updateLayer() override;

 private:
  Parts<engine::Node, 4> gifts_{this, "m_pNode", 1};
  Parts<engine::Label, 4> names_{this, "name", 1};
  Part<engine::Button> m_pBtnGet{this, "m_pBtnGet"}, m_pBtnRec{this, "m_pBtnRec"};
};

}  // namespace Halvorn
