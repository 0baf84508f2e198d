#pragma once

#include "Classes/Base/Popups.h"
#include "Classes/Extern/RowList.h"

namespace Halvorn {

// Opens the popup for recharges, which are purchases of ingots for real money.
void openRecharge();

// Popup for recharges. It lists the offers of ingots and cards (see CChargeItemLayer). Its layout includes a
// CVipProgress, which shows how much the player still has to pay until his next VIP level.
class CChargeLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/sc/ChargeLayer.layout"};

  CChargeLayer();
  void onNodeLoaded() override;
  void updateLayer() override;

 private:
  void OnBtn_Vip_Click();  // opens the VIP levels

  Part<engine::Layer> m_pVipTableLayer{this, "m_pVipTableLayer"};  // placeholder of the offers
  engine::Ref<RowList> offers_;
};

}  // namespace Halvorn
