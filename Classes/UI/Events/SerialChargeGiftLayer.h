#pragma once

#include "Classes/Extern/RowList.h"
#include "Classes/UI/Events/BoardEvent.h"

namespace Halvorn {

// Gifts in steps, for recharging or spending more and more.
class CSerialChargeGiftLayer : public CBoardEvent {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/Active/SerialChargeGiftLayer.layout"};

  CSerialChargeGiftLayer();
  void onNodeLoaded() override;
  void updateLayer() override;

 private:
  engine::Ref<engine::Node> makeRow(int tier);
  void claim(int tier);

  Part<engine::Layer> m_pList{this, "m_pList"};
  Part<engine::Label> m_pTtfNextReward{this, "m_pTtfNextReward"};
  Part<engine::Button> m_pBtnCharge{this, "m_pBtnCharge"};
  engine::Ref<RowList> tiers_;
};

}  // namespace Halvorn
