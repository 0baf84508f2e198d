#pragma once

#include <deque>
#include <span>

#include "Classes/Base/Popups.h"
#include "Classes/Data/ActivityTables.h"
#include "Classes/GameLogic/Records.h"
#include "engine/Button.h"
#include "engine/Label.h"

namespace Halvorn {

// Base class of the popups of board events: offers and contests that run for a limited time, and that the announcement
// board lists. The popup shows the title, the description and the remaining time of its event.
//
// Whenever the state of an event changes, the server sends the whole list of open events again. So the popup stores
// only the id of its event, and uses this id to look up everything else. An event that has left the list is over.
class CBoardEvent : public CGameLayer {
 public:
  // The arguments are the names that the labels of the remaining time and of the description have in the layout.
  explicit CBoardEvent(const char* timeLabel = "m_pTtfLeftTime", const char* descriptionLabel = "m_pTtfNotice");
  void Initialize(int id);

 protected:
  // --- The event ---

  int id() const { return id_; }

  // Returns the event's state, as the server has last sent it. The fields `progress` and `claimed` have a different
  // meaning in each kind of event. All fields are 0 if the event has left the list.
  const GameNet::_SActivityConfigInfo& eventState() const;

  // Returns the event's row in the table of board events, with its texts, rewards and prices. Returns null if the table
  // lacks the event.
  const _SActivityConfigData* findEventRow() const;

  // Returns 0 if the event is over. The event can still be in the list then, until the server sends a new list.
  int64_t secondsLeft() const;
  bool isOver() const { return secondsLeft() <= 0; }

  // --- Taps ---

  // Plays the click sound for a tap on a button, and returns whether the button's handler may continue. If the event
  // has left the list, shows a tip and returns false. While the player waits for a reply, only returns false.
  bool acceptTap() const;

  // Opens the recharge screen in place of this popup and the announcement board.
  void openRechargeInstead();

  // --- Drawing ---

  // Called once, as soon as the event's id is known. Shows what doesn't change while the popup is open.
  virtual void onInitialized() {}

  // Shows the remaining time. Called every second.
  virtual void updateTime();

  // Shows the ordinary price of the event's goods, and their price in this event. The event must have a table row.
  void showPrices(const Part<engine::Label>& ordinaryPrice, const Part<engine::Label>& eventPrice) const;

  Part<engine::Label> time_;
  uint32_t timeCaption_ = 1132;  // text id: "remaining time"

 private:
  int id_ = 0;
  Part<engine::Label> m_lbTitle{this, "m_lbTitle"};
  Part<engine::Label> description_;
};

// Base class of the popups of events that give or sell several things together. It shows these things as icons.
class CBundleEvent : public CBoardEvent {
 protected:
  // The argument is the number of nodes that the layout has for the icons: m_pNode0, m_pNode1 and so on. Three nodes
  // form a line.
  explicit CBundleEvent(int iconHolders);
  void onInitialized() override;

 private:
  void moveHoldersToMiddle();
  void showLine(std::span<const Goods> rewards, size_t firstHolder);

  // Stored in a deque, because a vector moves its elements, and parts can't be moved.
  std::deque<Part<engine::Node>> iconHolders_;
};

}  // namespace Halvorn
