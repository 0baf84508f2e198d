#pragma once

#include <deque>

#include "Classes/Base/Popups.h"
#include "Classes/Data/ActivityTables.h"
#include "Classes/GameLogic/Records.h"
#include "engine/Button.h"
#include "engine/Label.h"

namespace Halvorn {

// Opens a timed event by its id, over the announcement board. Nothing for an event that has no screen, or while another
// one is open.
void openBoardEvent(int id);

// What all timed events share: which one it is, how the player stands in it, and how long it runs.
//
// The server sends the list of open events anew whenever something changes, so an event is only known by its id: one
// that has left the list is over.
class CBoardEvent : public CGameLayer {
 public:
  // Names of the time and of the description in the layout.
  explicit CBoardEvent(const char* time = "m_pTtfLeftTime", const char* description = "m_pTtfNotice");
  void Initialize(int id);

 protected:
  int id() const { return id_; }
  const GameNet::_SActivityConfigInfo& record() const;  // zeros once the event is over
  const _SActivityConfigData* row() const;              // none when the configuration does not know it
  int64_t secondsLeft() const;                          // 0 once it is over
  bool isOver() const { return secondsLeft() <= 0; }
  // What a tap begins with: whether it may go on. Not while a request waits, nor when the event has left the list; a
  // tip then says that it is over.
  bool goesOn() const;

  virtual void build() {}     // once, when the event is known
  virtual void updateTime();  // every second
  void leaveForRecharge();    // in place of the event and the board
  // What it has cost elsewhere, and what it costs here.
  void showPrices(const Part<engine::Label>& before, const Part<engine::Label>& now) const;

  Part<engine::Label> time_;
  uint32_t timeCaption_ = 1132;

 private:
  int id_ = 0;
  Part<engine::Label> m_lbTitle{this, "m_lbTitle"};
  Part<engine::Label> description_;
};

// An event that gives or sells a bundle of things.
class CBundleEvent : public CBoardEvent {
 protected:
  // The slots are m_pNode0, m_pNode1, ... in the layout.
  explicit CBundleEvent(int slots);
  void build() override;

 private:
  std::deque<Part<engine::Node>> slots_;
};

}  // namespace Halvorn
