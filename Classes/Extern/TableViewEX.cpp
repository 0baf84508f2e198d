#include "Classes/Extern/TableViewEX.h"

#include <algorithm>
#include <cmath>

#include "Classes/Base/OpenScreens.h"
#include "Classes/Core/Assert.h"
#include "Classes/Extern/Swipe.h"

namespace Halvorn {

// --- Cells ---

// Adds no new cells while a refresh of the screens is due, because the objects that they show may no longer exist. The
// cells are added after the refresh.
void CTableViewEX::didScroll() {
  if (Game::areScreensStale()) {
    ScrollView::didScroll();
    schedule(&CTableViewEX::addMissingCells);
  } else {
    TableView::didScroll();
  }
}

// Called every frame until no refresh is due.
void CTableViewEX::addMissingCells(float) {
  if (Game::areScreensStale()) return;
  unschedule(&CTableViewEX::addMissingCells);
  showCells();
}

// --- Scroll position ---

void CTableViewEX::scrollToCell(int index) {
  stopScrolling();
  if (!dataSource() || index < 0 || index >= dataSource()->numberOfCellsInTableView(this)) return;
  wasMovedByPlayer_ = false;

  const engine::Size cell = dataSource()->tableCellSizeForIndex(this, index);
  const engine::Point position = offsetOf(index);
  const engine::Point positionInWindow = position + offset();
  if (direction() == engine::Direction::Horizontal) {
    const bool isVisible = positionInWindow.x >= 0 && positionInWindow.x + cell.width <= size().width;
    if (!isVisible) setOffset({-position.x, offset().y});
  } else if (HALVORN_CHECK(direction() == engine::Direction::Vertical, "Direction is wrong!")) {
    const bool isVisible = positionInWindow.y >= 0 && positionInWindow.y + cell.height <= size().height;
    const float yAtStart = order() == Order::TopDown ? size().height - cell.height : 0;
    if (!isVisible) setOffset({offset().x, yAtStart - position.y});
  }
}

// Scrolls to the start of a cell, after the player has dragged the table by this touch.
void CTableViewEX::adjustScrollView(const engine::Touch& touch) {
  constexpr float kNegligible = 1;  // points

  const bool isHorizontal = direction() == engine::Direction::Horizontal;
  if (!HALVORN_CHECK(isHorizontal || direction() == engine::Direction::Vertical, "TableView Direction Error!")) return;

  // All distances are counted from the left end or the top.
  const engine::Point fingerDistance = touch.location - touch.start;
  const engine::Point range = maxOffset() - minOffset();
  const float dragged = isHorizontal ? -fingerDistance.x : fingerDistance.y;
  const float scrolled = isHorizontal ? -offset().x : offset().y - minOffset().y;
  const float farthest = isHorizontal ? range.x : range.y;

  // The table may stay at an end. If it was pulled past an end, it returns by itself.
  const bool isAtEnd = scrolled <= 0 || scrolled >= farthest;
  if (dragged == 0 || !dataSource() || isAtEnd) return;
  stopScrolling();

  const engine::Size cell = dataSource()->cellSizeForTable(this);
  const float cellLength = isHorizontal ? cell.width : cell.height;
  const float hiddenPart = std::fmod(scrolled, cellLength);  // of the first cell in the window
  if (hiddenPart <= kNegligible) return;

  const float shareToHide = dragged > 0 ? shareToScrollOn_ : 1 - shareToScrollOn_;
  const bool scrollsOn = hiddenPart > cellLength * shareToHide;
  const float distance = scrollsOn ? cellLength - hiddenPart : -hiddenPart;
  const engine::Point offsetChange = isHorizontal ? engine::Point{-distance, 0} : engine::Point{0, distance};
  setOffsetIn(offset() + offsetChange, std::abs(distance) / adjustSpeed_);
}

// --- Touches ---

void CTableViewEX::onEnter() {
  TableView::onEnter();
  resetLight();
  // When a table leaves the scene, it moves to its final position without adding the cells there.
  schedule(&CTableViewEX::addMissingCells);
}

bool CTableViewEX::onTouchBegan(engine::Touch& touch) {
  reportedTouch_ = &touch;
  const bool isClaimed = TableView::onTouchBegan(touch);
  if (isClaimed) {
    wasMovedByPlayer_ = true;
    endShadows_.update(*this, touch);
    reportPressedCell(true);
  }
  reportedTouch_ = nullptr;
  return isClaimed;
}

void CTableViewEX::onTouchMoved(engine::Touch& touch) {
  TableView::onTouchMoved(touch);
  endShadows_.update(*this, touch);
}

void CTableViewEX::onTouchEnded(engine::Touch& touch) {
  if (!isVisible()) {
    ScrollView::onTouchEnded(touch);
    return;
  }

  const bool isTapped = isTap(touch);
  endShadows_.fadeOut();
  if (stopsAtWholeCells_) adjustScrollView(touch);

  reportedTouch_ = &touch;
  TableView::onTouchEnded(touch);
  if (!isTapped) {
    reportPressedCell(false);
    reportSwipe(touch);
  }
  reportedTouch_ = nullptr;
}

void CTableViewEX::onTouchCancelled(engine::Touch& touch) {
  endShadows_.fadeOut();
  reportPressedCell(false);
  TableView::onTouchCancelled(touch);
}

void CTableViewEX::reportPressedCell(bool isPressed) {
  engine::TableCell* cell = touchedCell();
  const ScaleCallback onPressed = onPressed_;  // may be replaced during the call
  if (onPressed && cell) onPressed(*cell, isPressed);
}

void CTableViewEX::reportSwipe(const engine::Touch& touch) {
  const int pageStep = swipe(touch);
  if (pageStep == 0) return;

  const bool isToTheRight = pageStep < 0;
  const SwitchPageCallback onSwiped = onSwiped_;  // may be replaced during the call
  if (onSwiped) onSwiped(isToTheRight);
}

}  // namespace Halvorn
