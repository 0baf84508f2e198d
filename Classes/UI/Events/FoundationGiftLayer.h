#pragma once

#include "Classes/Extern/RowList.h"
#include "Classes/UI/Events/BoardEvent.h"

namespace Halvorn {

// Popup of the growth fund. The player buys the fund once. At certain levels, he can then claim ingots. Together, they
// are more than the fund has cost.
class CFoundationGiftLayer : public CBoardEvent {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/Active/FoundationGiftLayer.layout"};

  CFoundationGiftLayer();
  void onNodeLoaded() override;
  void updateLayer() override;

 private:
  engine::Ref<engine::Node> makeRewardRow(int index);
  void buyFund();
  void claimReward(int index);

  bool isBought() const { return eventState().progress != 0; }
  bool isRewardClaimed(int index) const;

  Part<engine::Layer> m_pList{this, "m_pList"};  // placeholder of `rewards_`
  engine::Ref<RowList> rewards_;

  Part<engine::Button> m_pBtnCharge{this, "m_pBtnCharge"};  // buys the fund
};

}  // namespace Halvorn
