#include "engine/TableView.h"

#include <algorithm>

#include "engine/Director.h"

namespace engine {

TableView::TableView(TableDataSource* source, Size window, const Ref<Node>& content)
    : ScrollView(window, content), source_(source) {
  setDirection(Direction::Vertical);
}

void TableView::setTableDelegate(TableDelegate* delegate) {
  tableDelegate_ = delegate;
  setDelegate(delegate);
}

// --- Cells ---

void TableView::reloadData() {
  stopScrolling();
  resetCells();
  content()->setPosition(0, isHorizontal() ? 0 : minOffset().y);
  showCells();  // a subclass's didScroll may delay this
  didScroll();
}

void TableView::reloadKeepingPlace() {
  const Corner startCorner = beginsAtTop() ? Corner::TopLeft : Corner::BottomLeft;
  keepDistanceFrom(startCorner, [this] { resetCells(); });
  showCells();  // a subclass's didScroll may delay this
  didScroll();
}

// Removes all cells, and asks the source for the new number and sizes.
void TableView::resetCells() {
  touchedIndex_ = -1;  // the cell with this index may be another one now
  while (!shownCells_.empty()) {
    removeCell(shownCells_.begin()->first);
  }

  const int count = source_ ? source_->numberOfCellsInTableView(this) : 0;
  cellEnds_.clear();
  for (int i = 0; i < count; ++i) {
    const Size size = source_->tableCellSizeForIndex(this, i);
    cellEnds_.push_back(totalLength() + lengthOf(size));
  }
  content()->setSize(isHorizontal() ? Size{totalLength(), size().height} : Size{size().width, totalLength()});
}

void TableView::didScroll() {
  showCells();
  ScrollView::didScroll();
}

void TableView::showCells() {
  if (!source_) return;

  // The window's ends in the content's coordinates: left and right, or bottom and top.
  const float low = isHorizontal() ? -offset().x : -offset().y;
  const float high = low + lengthOf(size());
  // The same ends as distances from the start of the first cell.
  const float windowStart = beginsAtTop() ? totalLength() - high : low;
  const float windowEnd = beginsAtTop() ? totalLength() - low : high;

  // The first visible cell is the first that ends after the start of the window. The last visible cell is the first
  // that reaches the end of the window. If no cell reaches this end, `lastVisible` is cellCount().
  const auto firstVisible = static_cast<int>(std::ranges::upper_bound(cellEnds_, windowStart) - cellEnds_.begin());
  const auto lastVisible = static_cast<int>(std::ranges::lower_bound(cellEnds_, windowEnd) - cellEnds_.begin());

  std::vector<int> indicesOutside;
  for (const auto& [index, cell] : shownCells_) {
    if (index < firstVisible || index > lastVisible) indicesOutside.push_back(index);
  }
  for (const int index : indicesOutside) {
    removeCell(index);
  }

  for (int i = firstVisible; i <= lastVisible && i < cellCount(); ++i) {
    if (!shownCells_.contains(i)) addCell(i);
  }

  // Limits the stock of cells, because some sources never reuse them.
  if (reusableCells_.size() > shownCells_.size()) reusableCells_.resize(shownCells_.size());
}

void TableView::addCell(int index) {
  const Ref<TableCell> cell = source_->tableCellAtIndex(this, index);
  if (!cell) return;
  cell->index_ = index;
  cell->setSize(source_->tableCellSizeForIndex(this, index));
  cell->setPosition(cellPosition(index));
  shownCells_[index] = cell;
  content()->addChild(cell);
}

// Removes the cell from the content, and keeps it for reuse.
void TableView::removeCell(int index) {
  const auto entry = shownCells_.extract(index);
  if (entry.empty()) return;
  const Ref<TableCell>& cell = entry.mapped();
  cell->removeFromParent();
  reusableCells_.push_back(cell);
}

Ref<TableCell> TableView::takeReusableCell() {
  if (reusableCells_.empty()) return nullptr;
  Ref<TableCell> cell = std::move(reusableCells_.back());
  reusableCells_.pop_back();
  return cell;
}

TableCell* TableView::cell(int index) const {
  const auto found = shownCells_.find(index);
  return found == shownCells_.end() ? nullptr : found->second.get();
}

int TableView::indexAt(Point contentPoint) const {
  const float position = isHorizontal() ? contentPoint.x : contentPoint.y;
  const float distanceFromStart = beginsAtTop() ? totalLength() - position : position;
  if (distanceFromStart < 0 || distanceFromStart >= totalLength()) return -1;
  return static_cast<int>(std::ranges::upper_bound(cellEnds_, distanceFromStart) - cellEnds_.begin());
}

Point TableView::cellPosition(int index) const {
  if (index < 0 || index >= cellCount()) return {};
  const float start = index == 0 ? 0 : cellEnds_[static_cast<size_t>(index - 1)];
  const float end = cellEnds_[static_cast<size_t>(index)];
  if (isHorizontal()) return {start, 0};
  return {0, beginsAtTop() ? totalLength() - end : start};
}

// --- Touches ---

bool TableView::onTouchBegan(Touch& touch) {
  if (!ScrollView::onTouchBegan(touch)) return false;

  const bool isOnlyFinger = touchCount() == 1;
  touchedIndex_ = isOnlyFinger ? indexAt(content()->toNodeSpace(touch.location)) : -1;
  TableCell* cell = touchedCell();
  if (cell && tableDelegate_) tableDelegate_->tableCellTouchBegan(this, cell);
  return true;
}

bool TableView::isTap(const Touch& touch) const {
  const bool isOnlyFinger = touchCount() == 1;
  const float distance = (touch.location - touch.start).length();
  return isOnlyFinger && distance < kMaxTapDistance && !hasStoppedMovement() && !isInDraggedList(*this);
}

void TableView::onTouchEnded(Touch& touch) {
  const bool isOnButton = director().touches().isSwallowedInside(touch, *this);  // true for a button in a cell
  const bool isCellTapped = isTap(touch) && !isOnButton;
  ScrollView::onTouchEnded(touch);
  if (tableDelegate_) tableDelegate_->tableTouchEnded(this);

  // This call comes last, because the tap often closes the screen, which is the delegate.
  TableCell* cell = isCellTapped ? touchedCell() : nullptr;
  if (cell && tableDelegate_) tableDelegate_->tableCellTouched(this, cell);
}

void TableView::onTouchCancelled(Touch& touch) {
  ScrollView::onTouchCancelled(touch);
  if (tableDelegate_) tableDelegate_->tableTouchEnded(this);
}

}  // namespace engine
