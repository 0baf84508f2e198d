#pragma once

#include <deque>
#include <span>

#include "Classes/Base/Popups.h"
#include "Classes/Data/ActivityTables.h"
#include "Classes/GameLogic/Records.h"
#include "Classes/UI/Events/OpenBoardEvent.h"  // for files that only open events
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
  // The arguments are the names of two labels in the layout.
  explicit CBoardEvent(const char* timeLabel = "m_pTtfLeftTime", const char* descriptionLabel = "m_pTtfNotice");
  void Initialize(int id);

 protected:
  // --- The event ---

  int id() const { return id_; }

  // Returns the event's state, as the server has last sent it. Its fields `progress` and `claimed` have another meaning
  // in each kind of event. All fields are 0 if the event has left the list.
  const GameNet::_SActivityConfigInfo& record() const;

  // Returns the event's row in the table of board events, with its texts, rewards and prices. Returns null if the table
  // lacks the event.
  const _SActivityConfigData* row() const;

  int64_t secondsLeft() const;  // 0 if the event is over
  bool isOver() const { return secondsLeft() <= 0; }

  // --- Taps ---

  // Returns whether the handler of a button may continue. Handlers call this function first. It plays the click sound.
  // If the event has left the list, it shows a tip and returns false. While the player waits for a reply, it only
  // returns false.
  bool goesOn() const;

  // Closes the popup and the announcement board, and opens the recharge screen.
  void leaveForRecharge();

  // --- Drawing ---

  // Shows what stays the same as long as the popup is open. Called once, as soon as the event's id is known.
  virtual void build() {}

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

// Base class of the popups of events that give or sell several things together. Shows these things as icons.
class CBundleEvent : public CBoardEvent {
 protected:
  // The argument is the number of nodes that the layout has for the icons: m_pNode0, m_pNode1 and so on.
  explicit CBundleEvent(int iconHolders);
  void build() override;

 private:
  void showLine(std::span<const Goods> rewards, size_t firstHolder);

  std::deque<Part<engine::Node>> iconHolders_;  // not a vector, because parts can't be moved
};

}  // namespace Halvorn
