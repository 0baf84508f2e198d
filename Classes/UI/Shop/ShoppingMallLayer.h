#pragma once

#include <string>
#include <vector>

#include "Classes/Base/GameLayer.h"
#include "Classes/Extern/RowList.h"
#include "Classes/Extern/Tabs.h"
#include "Classes/UI/Shop/GoodsShop.h"
#include "engine/Button.h"
#include "engine/Label.h"

namespace Halvorn {

// The mall: goods that change every day, the money tree that turns ingots into silver, and treasures for high VIP
// levels.
class CShoppingMallLayer : public CGameLayer {
 public:
  enum Tab { NormalShop, MoneyTree, HighShop };

  CShoppingMallLayer();
  void onNodeLoaded() override;
  void onEnter() override;
  void onExit() override;
  void updateLayer() override;
  void requestData() override;

  void switchTo(Tab tab);
  void SwitchToHighShop();  // whatever the player's VIP level is: a sweep has found it
  void treeShaken();

 private:
  void upDateShakeLayer();
  void loadVipShop();
  void showRefreshTime();
  bool mayChoose(int tab);
  void OnBtn_All_Click();
  void OnBtn_Refresh_Click();
  void OnBtn_Buy_Click();
  void OnBtn_All_Click_s();
  void OnBtn_HighRefresh_Click();

  GlobalScreenPointer<CShoppingMallLayer> globalPointer_;
  Part<engine::Button> m_BtnDiJing{this, "m_BtnDiJing"};
  Part<engine::Button> m_BtnJinBi{this, "m_BtnJinBi"};
  Part<engine::Button> m_BtnHighShop{this, "m_BtnHighShop"};
  Part<engine::Node> m_pHighShopPumpkin{this, "m_pHighShopPumpkin"};
  Part<engine::Layer> m_pNomalShop{this, "m_pNomalShop"};
  Part<engine::Layer> m_pSharkLayer{this, "m_pSharkLayer"};
  Part<engine::Layer> m_pHighShop{this, "m_pHighShop"};

  Part<engine::Layer> m_AllGoodsLayerNew{this, "m_AllGoodsLayerNew"};
  Part<engine::Label> nextGoods{this, "nextGoods"};
  Part<engine::Node> empty{this, "empty"};

  Part<engine::Label> m_silver{this, "m_silver"};
  Part<engine::Label> m_ingots{this, "m_ingots"};
  Part<engine::Label> m_labelLU{this, "m_labelLU"};
  Part<engine::Label> m_labelRD{this, "m_labelRD"};

  Part<engine::Layer> m_pHighShopView{this, "m_pHighShopView"};
  Part<engine::Label> m_pDesc5{this, "m_pDesc5"};
  Part<engine::Node> noTreasure{this, "noTreasure"};

  Tabs tabs_;
  engine::Ref<RowList> goods_, treasures_;
  std::vector<std::string> refreshTimes_;  // of the day, when other goods come
  bool cameFromSweep_ = false;
};
extern CShoppingMallLayer* g_ShoppingMallLayer;

extern const GoodsShop kMall;  // the goods of the day

}  // namespace Halvorn
