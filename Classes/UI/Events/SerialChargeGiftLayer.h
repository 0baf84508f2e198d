#pragma once

#include "Classes/Extern/RowList.h"
#include "Classes/UI/Events/BoardEvent.h"

namespace Halvorn {

// Popup of the board events that reward the player for recharging, or for spending ingots or silver. Each event has
// several rewards with different thresholds.
class CSerialChargeGiftLayer : public CBoardEvent {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/Active/SerialChargeGiftLayer.layout"};

  CSerialChargeGiftLayer();
  void onNodeLoaded() override;
  void updateLayer() override;

 private:
  // `position` identifies a reward: it is the position in the event's table of rewards, counted from 0.
  engine::Ref<engine::Node> makeRow(int position);
  void claim(int position);

  bool isReached(const _SSerialChargegift& reward) const;
  bool isClaimed(int position) const;
  const _SSerialChargegift* findNextReward() const;

  Part<engine::Layer> m_pList{this, "m_pList"};  // placeholder of rewardRows_
  engine::Ref<RowList> rewardRows_;

  // One of these two parts is visible below the list: the amount that the player lacks for the next reward, or a button
  // that opens the recharge screen.
  Part<engine::Label> m_pTtfNextReward{this, "m_pTtfNextReward"};
  Part<engine::Button> m_pBtnCharge{this, "m_pBtnCharge"};
};

}  // namespace Halvorn
