#include "Classes/Extern/TableViewEX.h"

#include <algorithm>
#include <cmath>

#include "Classes/Base/OpenScreens.h"
#include "Classes/Core/Assert.h"
#include "Classes/Extern/Swipe.h"

namespace Halvorn {
namespace {

// Values of `isPressed` for reportPressedCell.
constexpr bool kPressed = true;
constexpr bool kReleased = false;

}  // namespace

// --- Cells ---

void CTableViewEX::onEnter() {
  TableView::onEnter();
  hideEndShadows();
  // Cells can be missing: when the table left the scene, it moved to its final position without adding the cells there
  // (see ScrollView::onExit).
  schedule(&CTableViewEX::addMissingCells);
}

// Adds the cells that have entered the window. While the screens need a refresh, a new cell could show an object that
// no longer exists. In this case, addMissingCells adds the cells after the refresh.
void CTableViewEX::didScroll() {
  if (Game::areScreensStale()) {
    ScrollView::didScroll();
    schedule(&CTableViewEX::addMissingCells);
  } else {
    TableView::didScroll();
  }
}

// Adds the cells that the window lacks. Called every frame until the screens need no refresh.
void CTableViewEX::addMissingCells(float) {
  if (Game::areScreensStale()) return;
  unschedule(&CTableViewEX::addMissingCells);
  showCells();
}

// --- Scroll position ---

void CTableViewEX::scrollToCell(int index) {
  stopScrolling();
  const bool exists = dataSource() && index >= 0 && index < dataSource()->numberOfCellsInTableView(this);
  if (!exists) return;
  wasMovedByPlayer_ = false;

  const bool isHorizontal = direction() == engine::Direction::Horizontal;
  if (!HALVORN_CHECK(isHorizontal || direction() == engine::Direction::Vertical, "Direction is wrong!")) return;

  // Positions of the cell's bottom-left corner.
  const engine::Point positionInContent = cellPosition(index);
  const engine::Point positionInWindow = positionInContent + offset();
  const engine::Size cell = dataSource()->tableCellSizeForIndex(this, index);
  if (isHorizontal) {
    const bool isVisible = positionInWindow.x >= 0 && positionInWindow.x + cell.width <= size().width;
    if (!isVisible) setOffset({-positionInContent.x, offset().y});
  } else {
    const bool isVisible = positionInWindow.y >= 0 && positionInWindow.y + cell.height <= size().height;
    const float yAtWindowStart = order() == Order::TopDown ? size().height - cell.height : 0;
    if (!isVisible) setOffset({offset().x, yAtWindowStart - positionInContent.y});
  }
}

// Scrolls to the start of a cell after the player has dragged the table with `touch`.
void CTableViewEX::adjustScrollView(const engine::Touch& touch) {
  constexpr float kNegligible = 1;  // points

  const bool isHorizontal = direction() == engine::Direction::Horizontal;
  if (!HALVORN_CHECK(isHorizontal || direction() == engine::Direction::Vertical, "TableView Direction Error!")) return;

  // Scrolled distances are positive towards the end of the table. To scroll there, the finger moves to the left or up.
  const engine::Point fingerMovement = touch.location - touch.start;
  const engine::Point range = maxOffset() - minOffset();
  const float draggedDistance = isHorizontal ? -fingerMovement.x : fingerMovement.y;
  const float distanceFromStart = isHorizontal ? -offset().x : offset().y - minOffset().y;
  const float greatestDistance = isHorizontal ? range.x : range.y;

  // The table may stay at its start or its end. If it was pulled past them, it springs back by itself.
  const bool isAtStartOrEnd = distanceFromStart <= 0 || distanceFromStart >= greatestDistance;
  if (draggedDistance == 0 || !dataSource() || isAtStartOrEnd) return;
  stopScrolling();

  const engine::Size cell = dataSource()->cellSizeForTable(this);
  const float cellLength = isHorizontal ? cell.width : cell.height;
  const float hiddenLength = std::fmod(distanceFromStart, cellLength);  // hidden part of the first visible cell
  if (hiddenLength <= kNegligible) return;

  const bool isDraggedToEnd = draggedDistance > 0;
  const float distance = distanceToWholeCell(hiddenLength, cellLength, isDraggedToEnd);
  const engine::Point offsetChange = isHorizontal ? engine::Point{-distance, 0} : engine::Point{0, distance};
  scrollToOffset(offset() + offsetChange, std::abs(distance) / adjustSpeed_);
}

// Returns the distance that the table must scroll so that the window begins with a whole cell. The distance is positive
// if the first visible cell should disappear, and negative if this cell should become wholly visible. `hiddenLength` is
// the length of the cell's part outside the window.
float CTableViewEX::distanceToWholeCell(float hiddenLength, float cellLength, bool isDraggedToEnd) const {
  // A drag towards the end hides the cell once the fraction `fractionToGoOn_` of it is hidden. A drag towards the start
  // shows the cell once this fraction of it is visible.
  const float hiddenFractionLimit = isDraggedToEnd ? fractionToGoOn_ : 1 - fractionToGoOn_;
  const bool shouldDisappear = hiddenLength > cellLength * hiddenFractionLimit;
  return shouldDisappear ? cellLength - hiddenLength : -hiddenLength;
}

// --- Touches ---

bool CTableViewEX::onTouchBegan(engine::Touch& touch) {
  reportedTouch_ = &touch;  // for getTheTouch()
  const bool isClaimed = TableView::onTouchBegan(touch);
  if (isClaimed) {
    wasMovedByPlayer_ = true;
    endShadows_.update(*this, touch);
    reportPressedCell(kPressed);
  }
  reportedTouch_ = nullptr;
  return isClaimed;
}

void CTableViewEX::onTouchMoved(engine::Touch& touch) {
  TableView::onTouchMoved(touch);
  endShadows_.update(*this, touch);
}

void CTableViewEX::onTouchEnded(engine::Touch& touch) {
  // A table that was hidden during the touch reports nothing. ScrollView only ends the drag, while TableView would also
  // notify the delegate.
  if (!isVisible()) {
    ScrollView::onTouchEnded(touch);
    return;
  }

  const bool isTapped = isTap(touch);
  endShadows_.fadeOut();
  if (stopsAtWholeCells_) adjustScrollView(touch);

  reportedTouch_ = &touch;  // for getTheTouch()
  TableView::onTouchEnded(touch);
  if (!isTapped) {
    reportPressedCell(kReleased);
    reportSwipe(touch);
  }
  reportedTouch_ = nullptr;
}

void CTableViewEX::onTouchCancelled(engine::Touch& touch) {
  endShadows_.fadeOut();
  reportPressedCell(kReleased);
  TableView::onTouchCancelled(touch);
}

void CTableViewEX::reportPressedCell(bool isPressed) {
  engine::TableCell* cell = touchedCell();
  const OnPressed onPressed = onPressed_;  // a copy, because the call may replace onPressed_
  if (onPressed && cell) onPressed(*cell, isPressed);
}

void CTableViewEX::reportSwipe(const engine::Touch& touch) {
  const int pageStep = swipeStep(touch);
  if (pageStep == 0) return;

  const bool isToTheRight = pageStep < 0;  // a swipe to the previous page
  const OnSwiped onSwiped = onSwiped_;     // a copy, because the call may replace onSwiped_
  if (onSwiped) onSwiped(isToTheRight);
}

}  // namespace Halvorn
