#pragma once

#include "Classes/Base/GameLayer.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// Row of the popup for recharges (see CChargeLayer): an offer of ingots or of a card, with the button that buys it.
//
// A card gives the player ingots every day: the week card and the month card for a number of days, the supreme card
// for ever.
class CChargeItemLayer : public CGameLayer {
 public:
  CChargeItemLayer();

  // Shows the offer with this SShopRechargeBaseData::displayOrder.
  void Initialize(int displayOrder);

 private:
  void On_charge_click();

  Part<engine::Sprite> m_PItemIcon{this, "m_PItemIcon"};
  Part<engine::Label> m_PItemName{this, "m_PItemName"};
  Part<engine::Label> m_PItemDesc{this, "m_PItemDesc"};
  Part<engine::Label> m_PStatusDesc{this, "m_PStatusDesc"};             // state of the offered card
  Part<engine::Sprite> m_pFirstChargeFlag{this, "m_pFirstChargeFlag"};  // announces additional ingots
  Part<engine::Button> m_PBtnCharge{this, "m_PBtnCharge"};

  int displayOrder_ = 0;
};

}  // namespace Halvorn
