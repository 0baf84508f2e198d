/*
 * Shows a horizontal row of equally wide cells, of which at most one is chosen. The choice is an
 * index, -1 for none, which is passed to makeCell_ so that a cell can look different when chosen.
 * It changes through `choose`, which doesn't call onChosen_, or through a tap, which asks
 * mayChoose_ first and calls onChosen_ last.
 */
#include "Classes/Extern/Strip.h"

#include <algorithm>

#include "Classes/Base/ScreenTools.h"

namespace Halvorn {

engine::Ref<Strip> Strip::createAt(const engine::Ref<engine::Node>& placeholder, float cellWidth, MakeCell makeCell) {
  const auto strip = engine::make<Strip>(placeholder->size(), cellWidth, std::move(makeCell));
  strip->setPosition(placeholder->boundingBox().origin);
  if (placeholder->parent()) placeholder->parent()->addChild(strip, placeholder->z());
  return strip;
}

Strip::Strip(engine::Size window, float cellWidth, MakeCell makeCell)
    : makeCell_(std::move(makeCell)), cellWidth_(cellWidth) {
  setSize(window);
  SetTableViewinfo({.window = window, .cell = {cellWidth, window.height}, .direction = engine::Direction::Horizontal});
  InitTableViewLayer();
}

void Strip::setCount(int count) {
  count_ = count;
  // With cell 4 chosen, a new count of 4 clears the choice. This comes before the reload, because
  // new cells read chosenIndex_.
  if (chosenIndex_ >= count) chosenIndex_ = -1;
  table().reloadKeepingPlace();
}

void Strip::choose(int index) {
  const bool exists = index >= 0 && index < count_;
  chosenIndex_ = exists ? index : -1;
  refresh();
  if (chosenIndex_ >= 0) table().scrollToCell(chosenIndex_);
}

void Strip::scrollIntoView(int index) {
  const float cellStart = cellWidth_ * static_cast<float>(index);
  const float cellEnd = cellStart + cellWidth_;

  // The whole cell is visible while the table's offset is between these two.
  const float offsetWithCellOnLeft = -cellStart;
  const float offsetWithCellOnRight = size().width - cellEnd;

  const engine::Point offset = table().offset();
  // In a window of 300 with cells of 100, cell 4 is fully visible from -400 to -200. An offset of
  // 0 becomes -200, -450 becomes -400, and -300 stays.
  const float nearestOffset = std::min(std::max(offset.x, offsetWithCellOnLeft), offsetWithCellOnRight);
  table().setOffset({nearestOffset, offset.y});
}

void Strip::UpdateCellAtIndex(engine::TableCell& cell, int index) {
  const bool isChosen = index == chosenIndex_;
  cell.addChild(makeCell_(index, isChosen));
}

void Strip::tableCellTouched(engine::TableView*, engine::TableCell* cell) {
  const int index = cell->index();
  if (!onChosen_ || index == chosenIndex_) return;

  playClickSound();
  if (mayChoose_ && !mayChoose_(index)) return;

  // Stored before the refresh, so that the cells are made with the new choice.
  chosenIndex_ = index;
  refresh();
  // Unlike scrollToCell, this moves the cell only as far as necessary, so that it stays under the finger.
  scrollIntoView(index);
  if (onChosen_) onChosen_(index);  // may have been removed meanwhile
}

}  // namespace Halvorn
