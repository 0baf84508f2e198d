#pragma once

#include "Classes/Base/Popups.h"
#include "Classes/UI/Guild/Trade.h"
#include "engine/Sprite.h"

namespace Halvorn {

// A hero gathers herbs: he sets out, is away for a while, and tells what he has found.
class CGHBusinessCaiyaoLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/gh/GHBusinessCaiyaoLayer.layout"};

  CGHBusinessCaiyaoLayer();
  void Initialize(uint64_t hero);
  void onEnter() override;
  void updateLayer() override;
  void requestData() override;

  void onTripStateReceived(uint16_t hero);
  void showReport(const TradeReport& report);

 private:
  void everySecond();
  void ask(uint8_t subId) const;
  void OnBtn_Begin_Click();

  Parts<engine::Node, 3> heads_{this, "m_pActor"};
  Parts<engine::Label, 3> names_{this, "m_pActorName"};
  Parts<engine::Node, 3> marks_{this, "m_pActorFlag"};  // of the hero whom the page is about
  Part<engine::Node> m_pBeginLayer{this, "m_pBeginLayer"};
  Part<engine::Node> m_pContentLayer{this, "m_pContentLayer"};
  Part<engine::Node> m_pEndLayer{this, "m_pEndLayer"};
  Part<engine::Sprite> m_pMapIcon{this, "m_pMapIcon"};
  Part<engine::Label> m_pLeftTime{this, "m_pLeftTime"};
  Part<engine::Label> m_tips{this, "m_tips"};
  uint64_t uid_ = 0;
  uint16_t hero_ = 0;
  int secondsWaited_ = 0;  // for how his trip has ended
};
}  // namespace Halvorn
