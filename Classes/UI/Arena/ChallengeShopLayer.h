#pragma once

#include "Classes/Base/Popups.h"
#include "Classes/UI/Shop/HDSJMBItemLayer.h"

namespace Halvorn {

// The shop of the arena, for honour.
class CChallengeShopLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/ywd/ChallengeShopLayer.layout"};
  CChallengeShopLayer();
  void onNodeLoaded() override;
  void updateLayer() override;
  void requestData() override;

 private:
  void OnBtn_ShopRefresh_Click();
  void OnBtn_BuyAll_Click();

  Part<engine::Label> m_ShopTips{this, "m_ShopTips"};
  Part<engine::Layer> m_pShopContain{this, "m_pShopContain"};
  Part<engine::Node> empty{this, "empty"};
  engine::Ref<RowList> goods_;
};

}  // namespace Halvorn
