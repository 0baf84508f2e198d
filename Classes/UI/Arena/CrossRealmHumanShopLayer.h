#pragma once

#include "Classes/Base/Popups.h"
#include "Classes/UI/Shop/HDSJMBItemLayer.h"

namespace Halvorn {

// Popup with the shop of the season, in which the player pays with the points that he gets for duels.
class CCrossRealmHumanShopLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/ywd/CrossRealmHumanShop.layout"};
  void onNodeLoaded() override;
  void updateLayer() override;
  void requestData() override;

 private:
  Part<engine::Label> m_ShopTips{this, "m_ShopTips"};                    // the player's points
  Part<engine::Layer> m_pShopContainLayer{this, "m_pShopContainLayer"};  // placeholder of goods_
  engine::Ref<RowList> goods_;
  Part<engine::Node> empty{this, "empty"};  // shown if the shop has no goods
};

}  // namespace Halvorn
