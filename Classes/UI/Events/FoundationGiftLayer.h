#pragma once

#include "Classes/Extern/RowList.h"
#include "Classes/UI/Events/BoardEvent.h"

namespace Halvorn {

// Popup of the growth fund. The player buys the fund once. At certain levels, he can then claim ingots, altogether more
// than the fund has cost.
class CFoundationGiftLayer : public CBoardEvent {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/Active/FoundationGiftLayer.layout"};

  CFoundationGiftLayer();
  void onNodeLoaded() override;
  void updateLayer() override;

 private:
  // `index` is the position of a reward in the table, counted from 0.
  engine::Ref<engine::Node> makeRewardRow(int index);
  void claimReward(int index);
  bool isRewardClaimed(int index) const;

  void buyFund();
  bool isBought() const { return eventState().progress != 0; }

  Part<engine::Layer> m_pList{this, "m_pList"};  // placeholder of `rewards_`
  engine::Ref<RowList> rewards_;

  Part<engine::Button> m_pBtnCharge{this, "m_pBtnCharge"};  // buys the fund
};

}  // namespace Halvorn
