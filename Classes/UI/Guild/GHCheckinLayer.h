#pragma once

#include "Classes/Base/Popups.h"
#include "engine/Button.h"
#include "engine/Label.h"

namespace Halvorn {

// The daily check-in: three ways to pay, and what each brings to the guild and to the player.
class CGHCheckinLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/gh/GHCheckinLayer.layout"};

  CGHCheckinLayer();
  void updateLayer() override;

 private:
  static constexpr size_t kTiers = 3;
  void buy(size_t tier);

  Parts<engine::Node, kTiers> tiers_{this, "m_Node_"};
  Parts<engine::Label, kTiers> costs_{this, "m_pCost"}, experience_{this, "m_pExpValue"};
  Parts<engine::Label, kTiers> fund_{this, "m_pContributionExp"}, contribution_{this, "m_pContributionValue"};
  Parts<engine::Button, kTiers> buy_{this, "m_pBtnBuy_"};
  Part<engine::Label> m_pCurPriContribution{this, "m_pCurPriContribution"};
};

}  // namespace Halvorn
