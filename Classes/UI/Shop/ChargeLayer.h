#pragma once

#include "Classes/Base/GameLayer.h"
#include "Classes/Base/Popups.h"
#include "Classes/Extern/RowList.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

struct SShopRechargeBaseData;

// Where players buy ingots and cards for money. Every button that leads to a recharge opens it.
void openRecharge();

class CChargeLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/sc/ChargeLayer.layout"};

  CChargeLayer();
  void onNodeLoaded() override;
  void updateLayer() override;

 private:
  void OnBtn_Vip_Click();

  Part<engine::Layer> m_pVipTableLayer{this, "m_pVipTableLayer"};
  engine::Ref<RowList> offers_;
};

// One of the offers.
class CChargeItemLayer : public CGameLayer {
 public:
  CChargeItemLayer();
  void Initialize(int displayOrder);

 private:
  void On_charge_click();

  Part<engine::Sprite> m_PItemIcon{this, "m_PItemIcon"};
  Part<engine::Sprite> m_pFirstChargeFlag{this, "m_pFirstChargeFlag"};
  Part<engine::Label> m_PItemName{this, "m_PItemName"}, m_PItemDesc{this, "m_PItemDesc"};
  Part<engine::Label> m_PStatusDesc{this, "m_PStatusDesc"};
  Part<engine::Button> m_PBtnCharge{this, "m_PBtnCharge"};
  int displayOrder_ = 0;
};

}  // namespace Halvorn
