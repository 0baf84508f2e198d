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
// after the arrival. The popup also shows the escorts of other members who have asked for help, so that he can join
// them.
class CGHBusinessDefenseLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/gh/GHBusinessDefenseLayer.layout"};

  CGHBusinessDefenseLayer();
  // Shows the escort of the hero in this slot of the bag. If he has none, the player can start a new one with him.
  void Initialize(int bagSlot);
  // Shows a certain escort: one whose call for help the player has tapped in the chat, or one that he has just joined.
  // Also called when the server has sent the escort again.
  void Initialize(const Escort& escort);
  void onEnter() override;
  void updateLayer() override;

  // Replaces the hero with whom the player can start a new escort.
  void setLeader(uint64_t heroUid);

  // Returns whether the popup shows this escort.
  bool showsEscort(uint32_t escortId) const;

  // Returns whether there is still enough time for another hero to join the shown escort. If not, shows a tip.
  bool requireTimeForHelp() const;

  void showReport(const TradeReport& report);

  // Called when the player has received the rewards of an escort. The escort then no longer exists.
  void onRewardsReceived(uint32_t escortId);

 private:
  const Escort* findEscort() const;
  void onSecondPassed();
  void requestMissingReport(uint32_t escortId);
  void showLeader();
  void showEscort(const Escort& escort);
  void callForHelp(uint32_t escortId);
  void onPlaceTapped(size_t placeIndex);
  void OnBtn_Begin_Click();    // starts a new escort
  void OnBtn_Confire_Click();  // collects the rewards

  GlobalScreenPointer<CGHBusinessDefenseLayer> globalPointer_;

  // One panel for each state of the escort: before the start, under way, and arrived.
  Part<engine::Node> m_pBeginLayer{this, "m_pBeginLayer"};
  Part<engine::Node> m_pBusinessLayer{this, "m_pBusinessLayer"};
  Part<engine::Node> m_pEndLayer{this, "m_pEndLayer"};

  // Before the start: the hero who will lead the escort.
  Part<engine::Node> leader{this, "leader"};
  Part<engine::Label> leaderName{this, "leaderName"};

  // Under way: the map, the remaining time, and the five places for heroes.
  Part<engine::Sprite> m_Address{this, "m_Address"};
  Part<engine::Label> mapName{this, "mapName"};
  Part<engine::Label> m_pTime{this, "m_pTime"};
  Parts<CGHTeamPlace, 5> places_{this, "m_ActorBg"};

  // After the arrival: the report, or "" until the server has sent it.
  Part<engine::Label> m_tips{this, "m_tips"};

  // The popup shows either the escort that was given to Initialize, or the escort of the hero in slot `heroSlot_` of
  // the bag.
  //
  // `givenEscort_` is a copy, because Data::g_united contains only the escorts in which the player has a hero. Once he
  // has joined the given escort, the popup uses the escort in Data::g_united and no longer the copy.
  int heroSlot_ = 0;
  std::optional<Escort> givenEscort_;
  double givenEscortStart_ = 0;  // seconds of the steady clock

  // How long the popup has waited for the report, in seconds.
  int secondsWaited_ = 0;
};

// The open popup, or null.
extern CGHBusinessDefenseLayer* g_GHBusinessDefenseLayer;

}  // namespace Halvorn
