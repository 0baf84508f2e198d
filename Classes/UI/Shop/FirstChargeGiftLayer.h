#pragma once

#include "Classes/Base/GameLayer.h"
#include "engine/Button.h"
#include "engine/Label.h"

namespace Halvorn {

// Tab of the activity centre with the gift for the player's first recharge. He can claim it once.
class CFirstChargeGiftLayer : public CGameLayer {
 public:
  CFirstChargeGiftLayer();
  void onNodeLoaded() override;
  void updateLayer() override;

 private:
  // The pictures and names of the gift's rewards. If there are more than four, the others aren't shown.
  Parts<engine::Node, 4> rewards_{this, "m_pNode", 1};
  Parts<engine::Label, 4> rewardNames_{this, "name", 1};

  // Only one of these buttons is visible: the one that opens the popup for recharges, or the one that claims the gift.
  Part<engine::Button> m_pBtnRec{this, "m_pBtnRec"};
  Part<engine::Button> m_pBtnGet{this, "m_pBtnGet"};
};

}  // namespace Halvorn
