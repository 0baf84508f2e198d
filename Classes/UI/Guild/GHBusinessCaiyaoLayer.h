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

  // Called when the server has sent the state of any hero's trip. Requests the report if the shown trip is over.
  void onTripStateReceived(uint16_t heroId);
  // Shows the report if it is about the shown hero. Otherwise, does nothing.
  void showReport(const TradeReport& report);

 private:
  void onSecondPassed();
  void requestAboutHero(uint8_t subId) const;
  void showGatherers();
  void showTrip();
  void OnBtn_Begin_Click();
  void OnBtn_Confire_Click();  // collects the rewards

  // All heroes who can gather herbs, with their names and the quality of their herb skill. A frame marks the hero whose
  // trip the popup shows.
  Parts<engine::Node, 3> heads_{this, "m_pActor"};
  Parts<engine::Label, 3> names_{this, "m_pActorName"};
  Parts<engine::Node, 3> frames_{this, "m_pActorFlag"};

  // One panel for each state of the trip: before, during and after it.
  Part<engine::Node> m_pBeginLayer{this, "m_pBeginLayer"};
  Part<engine::Node> m_pContentLayer{this, "m_pContentLayer"};
  Part<engine::Node> m_pEndLayer{this, "m_pEndLayer"};

  // During the trip: its map and the remaining time.
  Part<engine::Sprite> m_pMapIcon{this, "m_pMapIcon"};
  Part<engine::Label> m_pLeftTime{this, "m_pLeftTime"};

  // After the trip: its report, or "" until the server has sent it.
  Part<engine::Label> m_tips{this, "m_tips"};

  // The hero whose trip the popup shows. Requests contain his uid, and the server's messages contain his id.
  uint64_t heroUid_ = 0;
  uint16_t heroId_ = 0;

  // How long the popup has waited for the trip's new state or for its report, in seconds.
  int secondsWaited_ = 0;
};

}  // namespace Halvorn
