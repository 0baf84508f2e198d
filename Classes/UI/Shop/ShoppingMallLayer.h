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

// Page of the mall. It has three tabs:
// - The mall's goods. They are replaced at fixed times of the day. The player can pay ingots to replace them earlier.
// - The money tree. The player pays ingots to shake it, and gets silver.
// - The treasures. These are goods for players with a high VIP level.
class CShoppingMallLayer : public CGameLayer {
 public:
  enum Tab { MallGoods, MoneyTree, Treasures };

  CShoppingMallLayer();
  void onNodeLoaded() override;
  void onEnter() override;
  void onExit() override;
  void updateLayer() override;
  void requestData() override;

  // Shows a tab. Doesn't check whether the player's VIP level is high enough for it.
  void switchTo(Tab tab);

  // Shows the treasures to an invited player, even if his VIP level is too low. The result of a boss's sweep sometimes
  // has a button with such an invitation (see showBossSweep). The player can leave this page and return to the
  // treasures once. Then the invitation ends.
  void SwitchToHighShop();

  // Plays an effect after the player has shaken the money tree.
  void playShakeEffect();

 private:
  bool requireVipLevelFor(Tab tab);

  void showTimeOfNextGoods();
  void OnBtn_All_Click();
  void OnBtn_Refresh_Click();

  void upDateShakeLayer();
  void OnBtn_Buy_Click();
  void OnBtn_All_Click_s();

  void loadVipShop();
  void OnBtn_HighRefresh_Click();

  GlobalScreenPointer<CShoppingMallLayer> globalPointer_;

  // Buttons and contents of the tabs.
  Tabs tabs_;
  Part<engine::Button> m_BtnDiJing{this, "m_BtnDiJing"};              // the mall's goods
  Part<engine::Button> m_BtnJinBi{this, "m_BtnJinBi"};                // the money tree
  Part<engine::Button> m_BtnHighShop{this, "m_BtnHighShop"};          // the treasures
  Part<engine::Node> m_pHighShopPumpkin{this, "m_pHighShopPumpkin"};  // decorates the button of the treasures
  Part<engine::Layer> m_pNomalShop{this, "m_pNomalShop"};             // the mall's goods
  Part<engine::Layer> m_pSharkLayer{this, "m_pSharkLayer"};           // the money tree
  Part<engine::Layer> m_pHighShop{this, "m_pHighShop"};               // the treasures

  // The mall's goods. `changeTimes_` are the times of the day at which the mall replaces them.
  engine::Ref<RowList> goods_;
  Part<engine::Layer> m_AllGoodsLayerNew{this, "m_AllGoodsLayerNew"};  // placeholder of the list
  Part<engine::Node> empty{this, "empty"};                             // shown if there are no goods
  Part<engine::Label> nextGoods{this, "nextGoods"};                    // time of the next change
  std::vector<std::string> changeTimes_;

  // The money tree.
  Part<engine::Label> m_ingots{this, "m_ingots"};    // price of the next shake
  Part<engine::Label> m_silver{this, "m_silver"};    // gain from the next shake
  Part<engine::Label> m_labelLU{this, "m_labelLU"};  // shakes allowed per day
  Part<engine::Label> m_labelRD{this, "m_labelRD"};  // shakes left today

  // The treasures.
  engine::Ref<RowList> treasures_;
  Part<engine::Layer> m_pHighShopView{this, "m_pHighShopView"};  // placeholder of the list
  Part<engine::Node> noTreasure{this, "noTreasure"};             // shown if there are none
  Part<engine::Label> m_pDesc5{this, "m_pDesc5"};                // replacements left today
  bool isInvitedToTreasures_ = false;
};

extern CShoppingMallLayer* g_ShoppingMallLayer;

// The mall's goods, without the treasures.
extern const GoodsShop kMallShop;

}  // namespace Halvorn
