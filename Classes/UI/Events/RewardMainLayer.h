#pragma once

#include <vector>

#include "Classes/Base/Popups.h"
#include "Classes/Extern/RowList.h"
#include "Classes/UI/Events/WelfareRewards.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

// The welfare centre: a popup with rewards that the player can claim or work towards, such as the daily ingots from his
// month card.
namespace Halvorn {

// Row of a CRewardMainTableViewLayer: one reward.
class CRewardItemLayer : public CGameLayer {
 public:
  void Initialize(const SNewReward& reward);

 private:
  Part<engine::Sprite> m_PIcon{this, "m_PIcon"};
  Part<engine::Label> m_pTitle{this, "m_pTitle"};
  Part<engine::Label> m_pRewardDesc{this, "m_pRewardDesc"};
  Part<engine::Button> m_pBtnFinish{this, "m_pBtnFinish"};  // shows whether the player can claim the reward
};

// List of the rewards, the claimable ones first. A tap on a row claims its reward. The welfare centre and the daily
// welfare (CDailyWelfareLayer) show this list.
class CRewardMainTableViewLayer : public RowList {
 public:
  // Creates the list at a placeholder, like RowList::createAt.
  static engine::Ref<CRewardMainTableViewLayer> createAt(const engine::Ref<engine::Node>& placeholder);
  explicit CRewardMainTableViewLayer(engine::Size window);

  void updateItems();

 private:
  engine::Ref<engine::Node> makeRow(int index) const;
  void tableCellTouchBegan(engine::TableView*, engine::TableCell*) override;

  std::vector<SNewReward> rewards_;
  bool isLongTouch_ = false;  // a touch of more than a second claims nothing
};

// Popup of the welfare centre. It also has a button that opens the popup for gift codes.
class CRewardMainLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/jl/JiangliBackLayer.layout"};

  CRewardMainLayer();
  void onNodeLoaded() override;
  void updateLayer() override { list_->updateItems(); }

 private:
  Part<engine::Button> m_pBtnExchange{this, "m_pBtnExchange"};  // opens the popup for gift codes
  Part<engine::Layer> m_pScopeLayer{this, "m_pScopeLayer"};     // placeholder of list_
  engine::Ref<CRewardMainTableViewLayer> list_;
};

}  // namespace Halvorn
