#pragma once

#include "Classes/Base/Popups.h"
#include "engine/Button.h"
#include "engine/Label.h"

namespace Halvorn {

// Popup for check-ins, which are daily donations to the guild. There are three tiers of check-ins. The popup shows the
// price of each tier, and what the guild and the player get for it.
class CGHCheckinLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/gh/GHCheckinLayer.layout"};

  CGHCheckinLayer();
  void updateLayer() override;

 private:
  static constexpr size_t kTiers = 3;
  void checkIn(size_t tierIndex);

  // One panel for each tier, the cheapest first: the price, the gains of the guild and of the player, and the button.
  Parts<engine::Node, kTiers> panels_{this, "m_Node_"};
  Parts<engine::Label, kTiers> prices_{this, "m_pCost"};
  Parts<engine::Label, kTiers> fundGains_{this, "m_pContributionExp"};
  Parts<engine::Label, kTiers> guildExperienceGains_{this, "m_pExpValue"};
  Parts<engine::Label, kTiers> ownContributionGains_{this, "m_pContributionValue"};
  Parts<engine::Button, kTiers> buttons_{this, "m_pBtnBuy_"};

  // The contribution that the player has now. He can spend it in the guild's shop.
  Part<engine::Label> m_pCurPriContribution{this, "m_pCurPriContribution"};
};

}  // namespace Halvorn
