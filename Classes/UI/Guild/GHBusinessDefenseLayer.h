#pragma once

#include <cstdint>
#include <optional>

#include "Classes/Base/Popups.h"
#include "Classes/UI/Guild/GHTeamPlace.h"
#include "Classes/UI/Guild/TradeReport.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// Popup of an escort. The player starts the escort, asks other members of the guild for help, and collects the rewards
// when it has arrived. The popup also shows escorts of other members who have asked for help.
class CGHBusinessDefenseLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/gh/GHBusinessDefenseLayer.layout"};

  CGHBusinessDefenseLayer();
  // For the escort of one of the player's heroes. `slot` is his slot in the bag. If he has no escort, the player can
  // start a new one with him.
  void Initialize(int slot);
  // For an escort that the player can help, or that he has just joined. Also called when this escort has changed.
  void Initialize(const Escort& escort);
  void onEnter() override;
  void updateLayer() override;

  // Replaces the hero with whom the player can start a new escort.
  void setLeader(uint64_t heroUid);

  // Returns whether the popup shows this escort.
  bool isAbout(uint32_t escortId) const;

  // Returns whether the shown escort is still so far from its destination that a further hero can join it. If not,
  // shows a tip.
  bool requireTimeForHelp() const;

  void showReport(const TradeReport& report);

  // Called when the player has received the rewards of an escort, which then no longer exists.
  void finished(uint32_t escortId);

 private:
  const Escort* findEscort() const;
  void onSecondPassed();
  void requestMissingReport(uint32_t escortId);
  void showLeader();
  void showEscort(const Escort& escort);
  void callForHelp(uint32_t escortId);
  void onPlaceTapped(size_t place);
  void OnBtn_Begin_Click();
  void OnBtn_Confire_Click();

  GlobalScreenPointer<CGHBusinessDefenseLayer> globalPointer_;

  // One panel for each state of the escort: before the start, under way, and arrived.
  Part<engine::Node> m_pBeginLayer{this, "m_pBeginLayer"};
  Part<engine::Node> m_pBusinessLayer{this, "m_pBusinessLayer"};
  Part<engine::Node> m_pEndLayer{this, "m_pEndLayer"};

  // Before the start: the hero who will lead the escort.
  Part<engine::Node> leader{this, "leader"};
  Part<engine::Label> leaderName{this, "leaderName"};

  // Under way: the map, the remaining time and the heroes.
  Part<engine::Sprite> m_Address{this, "m_Address"};
  Part<engine::Label> mapName{this, "mapName"};
  Part<engine::Label> m_pTime{this, "m_pTime"};
  Parts<CGHTeamPlace, 5> places_{this, "m_ActorBg"};

  // After the arrival: the report, or "" until the server has sent it.
  Part<engine::Label> m_tips{this, "m_tips"};

  // Slot in the bag of the hero whose escort the popup shows.
  int slot_ = 0;

  // Set if the popup was opened for a certain escort instead of a hero. This copy is needed as long as the player has
  // no hero in the escort, because Data::g_united then doesn't contain it.
  std::optional<Escort> givenEscort_;
  double givenEscortStart_ = 0;  // steady clock, in seconds

  int secondsWaited_ = 0;  // for the report
};

// The open popup, or null.
extern CGHBusinessDefenseLayer* g_GHBusinessDefenseLayer;

}  // namespace Halvorn
