#pragma once

#include <cstdint>

#include "Classes/Base/Popups.h"
#include "Classes/UI/Guild/TradeReport.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// Popup of a hero's herb trip. The player sends the hero to a map, and collects the herbs when he has returned.
class CGHBusinessCaiyaoLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/gh/GHBusinessCaiyaoLayer.layout"};

  CGHBusinessCaiyaoLayer();
  void Initialize(uint64_t heroUid);
  void onEnter() override;
  void updateLayer() override;
  void requestData() override;

  // Called when the state or the report of any hero's trip has arrived.
  void onTripStateReceived(uint16_t heroId);
  void showReport(const TradeReport& report);

 private:
  void onSecondPassed();
  void sendRequest(uint8_t subId) const;
  void showGatherers();
  void showTrip();
  void OnBtn_Begin_Click();
  void OnBtn_Confire_Click();

  // All heroes who can gather herbs. A frame marks the one whose trip the popup shows.
  Parts<engine::Node, 3> heads_{this, "m_pActor"};
  Parts<engine::Label, 3> names_{this, "m_pActorName"};
  Parts<engine::Node, 3> frames_{this, "m_pActorFlag"};

  // One panel for each state of the trip: before it, during it, and after it.
  Part<engine::Node> m_pBeginLayer{this, "m_pBeginLayer"};
  Part<engine::Node> m_pContentLayer{this, "m_pContentLayer"};
  Part<engine::Node> m_pEndLayer{this, "m_pEndLayer"};

  // The map and the remaining time.
  Part<engine::Sprite> m_pMapIcon{this, "m_pMapIcon"};
  Part<engine::Label> m_pLeftTime{this, "m_pLeftTime"};

  // Report of the finished trip, or "" until it has arrived.
  Part<engine::Label> m_tips{this, "m_tips"};

  uint64_t heroUid_ = 0;
  uint16_t heroId_ = 0;
  int secondsWaited_ = 0;  // for the trip's end or its report
};

}  // namespace Halvorn
