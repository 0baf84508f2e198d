#pragma once

#include <functional>

#include "Classes/Extern/EndShadows.h"
#include "engine/Sprite.h"
#include "engine/TableView.h"

namespace Halvorn {

// The table behind all lists and pagers of the game. In addition to the engine's table, it can stop at whole cells,
// reports pressed cells and swipes, and shows shadows when a list is pulled past its ends.
//
// The delegate of a pager can follow which page is in the centre of the window:
//
//   void Pager::scrollViewDidScroll(engine::ScrollView*) {
//     const int page = table().getCellByViewPoint(table().toWorldSpace(centre));
//     if (page != shownPage_ && table().wasMovedByPlayer()) ...  // the player has turned the page
//   }
class CTableViewEX : public engine::TableView {
 public:
  static engine::Ref<CTableViewEX> create(engine::TableDataSource* source, engine::Size window,
                                          const engine::Ref<engine::Node>& content = nullptr) {
    return engine::make<CTableViewEX>(source, window, content);
  }
  using TableView::TableView;

  // --- Stopping at whole cells ---

  // Whether the table scrolls to the start of a cell after the player has dragged it. All cells need the same size.
  void setEnableAdjust(bool isEnabled) { stopsAtWholeCells_ = isEnabled; }
  // The share of a cell by which the player must drag the table so that it scrolls on in this direction, instead of
  // back. By default, it is 0.5.
  void setFiducialScale(float share) { shareToScrollOn_ = share; }
  void setAdjustAnimVelocity(float pointsPerSecond) { adjustSpeed_ = pointsPerSecond; }

  // --- Scroll position ---

  // Moves a cell to the start of the window at once, unless the whole cell is visible already.
  void scrollToCell(int index);
  // Returns whether the last movement came from the player, not from scrollToCell.
  bool wasMovedByPlayer() const { return wasMovedByPlayer_; }

  // Other names of these two functions.
  void triggerViewIdx(int index) { scrollToCell(index); }
  bool isInternalTrigger() const { return wasMovedByPlayer(); }

  // Returns the index of the cell at a point of the scene, or -1.
  int getCellByViewPoint(engine::Point scenePoint) const { return indexAt(content()->toNodeSpace(scenePoint)); }

  // --- Touches ---

  // Called with isPressed = true when a finger comes down on a cell, and with false when this touch is cancelled or
  // ends as a drag. When it ends as a tap, only the delegate is notified.
  using ScaleCallback = std::function<void(engine::TableCell& cell, bool isPressed)>;
  void setScaleSpriteCallback(ScaleCallback onPressed) { onPressed_ = std::move(onPressed); }

  // Called after a horizontal swipe.
  using SwitchPageCallback = std::function<void(bool isToTheRight)>;
  void setSwitchPageCallback(SwitchPageCallback onSwiped) { onSwiped_ = std::move(onSwiped); }

  // Returns the touch whose beginning or end is being reported to the delegate or a callback. Otherwise returns null.
  const engine::Touch* getTheTouch() const { return reportedTouch_; }

  // --- Shadows at the ends of a vertical list ---

  // Adds the shadows to `parent`, which should be the table's own parent.
  void creatLight(engine::Node& parent, int z) { endShadows_.create(*this, parent, z); }
  // Hides the shadows at once.
  void resetLight() { endShadows_.hide(); }

  // --- Nobody calls these yet

  // Stores a rectangle that has no effect.
  void SetViewRect(engine::Size size) { viewRect = {position(), size}; }
  engine::Rect viewRect;
  engine::Point getTouchPoint() const { return reportedTouch_ ? toNodeSpace(reportedTouch_->start) : engine::Point(); }
  const engine::Touch* getPTouch() const { return reportedTouch_; }
  // Removes the callback for pressed cells.
  void ReleaseParentInfo() { onPressed_ = nullptr; }

  // --- Called by the engine ---

  void onEnter() override;
  bool onTouchBegan(engine::Touch& touch) override;
  void onTouchMoved(engine::Touch& touch) override;
  void onTouchEnded(engine::Touch& touch) override;
  void onTouchCancelled(engine::Touch& touch) override;

 protected:
  void didScroll() override;

 private:
  void addMissingCells(float);
  void adjustScrollView(const engine::Touch& touch);
  void reportPressedCell(bool isPressed);
  void reportSwipe(const engine::Touch& touch);

  bool stopsAtWholeCells_ = false;
  float shareToScrollOn_ = 0.5f;
  float adjustSpeed_ = 160;  // points per second

  bool wasMovedByPlayer_ = true;
  const engine::Touch* reportedTouch_ = nullptr;
  ScaleCallback onPressed_;
  SwitchPageCallback onSwiped_;
  EndShadows endShadows_;
};

// --- Nobody uses these names yet

namespace UIExt {
using HVTableView = CTableViewEX;
}  // namespace UIExt

using CScrollViewEx = engine::ScrollView;

}  // namespace Halvorn
