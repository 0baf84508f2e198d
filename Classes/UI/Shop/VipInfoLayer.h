#pragma once

#include "Classes/Base/Popups.h"
#include "Classes/UI/Shop/VipInfoTableViewLayer.h"
#include "engine/Button.h"
#include "engine/Label.h"

namespace Halvorn {

// Popup with the VIP levels: their privileges, and for each level a package of goods that the player can buy once.
class CVipInfoLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/sc/VipGongnengLayer.layout"};

  CVipInfoLayer();
  void onNodeLoaded() override;
  void updateLayer() override;

 private:
  void UpDateRewarDate();
  void turnPage(int levels);
  void OnBtn_Close_Click();     // returns to the hub
  void OnBtn_Chongzhi_Click();  // opens the popup for recharges
  void OnBtn_Buy_Click();

  // The privileges of one level, and the buttons that turn to other levels.
  Part<engine::Label> m_pVipTitle{this, "m_pVipTitle"};
  Part<engine::Button> m_BtnLeft{this, "m_BtnLeft"};
  Part<engine::Button> m_BtnRight{this, "m_BtnRight"};
  Part<engine::Layer> m_pVipTableLayer{this, "m_pVipTableLayer"};  // contains the pager
  engine::Ref<CVipInfoTableViewLayer> pager_;

  // The package of the shown level, or a text that says that there is none.
  Parts<engine::Node, 3> goods_{this, "m_pIcon_"};
  Part<engine::Node> prices{this, "prices"};
  Part<engine::Label> m_lbOldPrice{this, "m_lbOldPrice"};
  Part<engine::Label> m_lbNewPrice{this, "m_lbNewPrice"};
  Part<engine::Label> noGift{this, "noGift"};

  // The button that buys the package, and the text that says that the player has bought it. Only one of the two is
  // visible.
  Part<engine::Button> m_pBuyBtn{this, "m_pBuyBtn"};
  Part<engine::Node> m_pSaled{this, "m_pSaled"};
};

}  // namespace Halvorn
