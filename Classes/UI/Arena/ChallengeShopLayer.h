#pragma once

#include "Classes/Base/Popups.h"
#include "Classes/UI/Shop/HDSJMBItemLayer.h"

namespace Halvorn {

// Popup with the shop of the arena, in which the player pays with honour. He can buy all goods at once. He can also pay
// ingots to replace them by other goods.
class CChallengeShopLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/ywd/ChallengeShopLayer.layout"};
  CChallengeShopLayer();
  void onNodeLoaded() override;
  void updateLayer() override;
  void requestData() override;

 private:
  void OnBtn_ShopRefresh_Click();  // replaces the goods
  void OnBtn_BuyAll_Click();

  Part<engine::Label> m_ShopTips{this, "m_ShopTips"};          // the player's honour
  Part<engine::Layer> m_pShopContain{this, "m_pShopContain"};  // placeholder of goods_
  engine::Ref<RowList> goods_;
  Part<engine::Node> empty{this, "empty"};  // shown if the shop has no goods
};

}  // namespace Halvorn
