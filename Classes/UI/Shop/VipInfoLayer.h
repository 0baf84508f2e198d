#pragma once

#include <array>
#include <functional>

#include "Classes/Base/Popups.h"
#include "Classes/Extern/TableViewBaseLayer.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// What a VIP level brings, line by line.
class CVipPrivilegeInfoLayer : public CGameLayer {
 public:
  void UpdateVipInfo(int vipLevel);

 private:
  Part<engine::Layer> lines{this, "lines"};
};

// A page for each VIP level from 1, one in view at a time.
class CVipInfoTableViewLayer : public UIExt::CTableViewBaseLayer {
 public:
  CVipInfoTableViewLayer(engine::Size page, std::function<void()> turned);
  void showLevel(int vipLevel);
  int level() const { return page_ + 1; }
  int levels() const;

 private:
  int numberOfCellsInTableView(engine::TableView*) override { return levels(); }
  void UpdateCellAtIndex(engine::TableCell& cell, int index) override;
  void scrollViewDidScroll(engine::ScrollView*) override;

  const std::function<void()> turned_;
  int page_ = 0;
};

// The VIP levels, and for each a gift that can be bought once.
class CVipInfoLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/sc/VipGongnengLayer.layout"};

  CVipInfoLayer();
  void onNodeLoaded() override;
  void updateLayer() override;

 private:
  void UpDateRewarDate();
  void turn(int levels);
  void OnBtn_Close_Click();
  void OnBtn_Chongzhi_Click();
  void OnBtn_Buy_Click();

  Part<engine::Layer> m_pVipTableLayer{this, "m_pVipTableLayer"};
  Part<engine::Label> m_pVipTitle{this, "m_pVipTitle"};
  Part<engine::Button> m_BtnLeft{this, "m_BtnLeft"}, m_BtnRight{this, "m_BtnRight"};
  Parts<engine::Node, 3> gifts_{this, "m_pIcon_"};
  Part<engine::Node> prices{this, "prices"};
  Part<engine::Label> m_lbOldPrice{this, "m_lbOldPrice"}, m_lbNewPrice{this, "m_lbNewPrice"};
  Part<engine::Label> noGift{this, "noGift"};
  Part<engine::Button> m_pBuyBtn{this, "m_pBuyBtn"};
  Part<engine::Node> m_pSaled{this, "m_pSaled"};
  engine::Ref<CVipInfoTableViewLayer> pages_;
};

}  // namespace Halvorn
