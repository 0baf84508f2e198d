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
//     const engine::Point centre{table().size().width / 2, table().size().height / 2};
//     const int page = table().getCellByViewPoint(table().toWorldSpace(centre));
//     const bool hasPlayerTurnedPage = page != shownPage_ && table().wasMovedByPlayer();
//     ...
//   }
class CTableViewEX : public engine::TableView {
 public:
  static engine::Ref<CTableViewEX> create(engine::TableDataSource* source, engine::Size window,
                                          const engine::Ref<engine::Node>& content = nullptr) {
    return engine::make<CTableViewEX>(source, window, content);
  }
  using TableView::TableView;

  // --- Stopping at whole cells ---

  // Sets whether the table scrolls to the start of a cell after the player has dragged it. All cells need the same
  // size.
  void setEnableAdjust(bool isEnabled) { stopsAtWholeCells_ = isEnabled; }
  // Sets how far the player must drag the table so that it scrolls on to the next cell. After a shorter drag, the table
  // scrolls back. The distance is given as a fraction of the cell's length, by default 0.5.
  void setFiducialScale(float fractionOfCell) { fractionToGoOn_ = fractionOfCell; }
  // Sets the speed with which the table scrolls to the start of a cell.
  void setAdjustAnimVelocity(float pointsPerSecond) { adjustSpeed_ = pointsPerSecond; }

  // --- Scroll position ---

  // Moves a cell to the start of the window at once, unless the whole cell is visible already.
  void scrollToCell(int index);
  // Returns whether the player has touched the table since the last call of scrollToCell. Also true before the first
  // call.
  bool wasMovedByPlayer() const { return wasMovedByPlayer_; }

  // Returns the index of the cell at a point of the scene, or -1.
  int getCellByViewPoint(engine::Point scenePoint) const { return indexAt(content()->toNodeSpace(scenePoint)); }

  // --- Touches ---

  // Sets the function that is called with isPressed = true when a finger comes down on a cell, and with false when this
  // touch ends as a drag or is cancelled. If the touch ends as a tap, only the delegate is notified.
  using OnPressed = std::function<void(engine::TableCell& cell, bool isPressed)>;
  void setScaleSpriteCallback(OnPressed onPressed) { onPressed_ = std::move(onPressed); }

  // Sets the function that is called after a horizontal swipe.
  using OnSwiped = std::function<void(bool isToTheRight)>;
  void setSwitchPageCallback(OnSwiped onSwiped) { onSwiped_ = std::move(onSwiped); }

  // Returns the touch whose beginning or end the table is reporting to its delegate and callbacks. Returns null at all
  // other times.
  const engine::Touch* getTheTouch() const { return reportedTouch_; }

  // --- Shadows at the ends of a vertical list ---

  // Adds the shadows to `parent`, which should be the table's own parent.
  void addEndShadows(engine::Node& parent, int z) { endShadows_.create(*this, parent, z); }
  // Hides the shadows at once.
  void hideEndShadows() { endShadows_.hide(); }

  // --- Other names of functions above, kept for code that builds on the client ---

  void triggerViewIdx(int index) { scrollToCell(index); }
  // The name says the opposite: returns true if the player has moved the table.
  bool isInternalTrigger() const { return wasMovedByPlayer(); }
  void creatLight(engine::Node& parent, int z) { addEndShadows(parent, z); }
  void resetLight() { hideEndShadows(); }

  // --- Nobody calls these yet; they are kept for code that builds on the client ---

  // Stores a rectangle that doesn't change the table.
  void SetViewRect(engine::Size size) { viewRect = {position(), size}; }
  engine::Rect viewRect;
  // Returns the point in the table at which the touch began that getTheTouch returns.
  engine::Point getTouchPoint() const { return reportedTouch_ ? toNodeSpace(reportedTouch_->start) : engine::Point(); }
  const engine::Touch* getPTouch() const { return getTheTouch(); }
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
  float distanceToWholeCell(float hiddenLength, float cellLength, bool isDraggedToEnd) const;
  void reportPressedCell(bool isPressed);
  void reportSwipe(const engine::Touch& touch);

  bool stopsAtWholeCells_ = false;
  float fractionToGoOn_ = 0.5f;
  float adjustSpeed_ = 160;  // points per second

  bool wasMovedByPlayer_ = true;
  const engine::Touch* reportedTouch_ = nullptr;
  OnPressed onPressed_;
  OnSwiped onSwiped_;
  EndShadows endShadows_;
};

// --- Nobody uses these names yet; they are kept for code that builds on the client ---

namespace UIExt {
using HVTableView = CTableViewEX;
}  // namespace UIExt

using CScrollViewEx = engine::ScrollView;

}  // namespace Halvorn
