#pragma once

#include "Classes/Base/Popups.h"
#include "Classes/UI/Shop/HDSJMBItemLayer.h"

namespace Halvorn {

// The shop of the season, for its points.
class CCrossRealmHumanShopLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/ywd/CrossRealmHumanShop.layout"};
  CCrossRealmHumanShopLayer();
  void onNodeLoaded() override;
  void updateLayer() override;
  void requestData() override;

 private:
  Part<engine::Label> m_ShopTips{this, "m_ShopTips"};
  Part<engine::Layer> m_pShopContainLayer{this, "m_pShopContainLayer"};
  Part<engine::Node> empty{this, "empty"};
  engine::Ref<RowList> goods_;
};
}  // namespace Halvorn
