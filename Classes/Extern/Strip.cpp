#include "Classes/Extern/Strip.h"

#include <algorithm>

#include "Classes/Base/ScreenTools.h"

namespace Halvorn {

engine::Ref<Strip> Strip::over(const engine::Ref<engine::Node>& placeholder, float cellWidth, MakeCell makeCell) {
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
  if (chosen_ >= count) chosen_ = -1;
  table().reloadKeepingPlace();
}

void Strip::choose(int index) {
  chosen_ = index >= 0 && index < count_ ? index : -1;
  refresh();
  if (chosen_ >= 0) table().triggerViewIdx(chosen_);
}

void Strip::UpdateCellAtIndex(engine::TableCell& cell, int index) {
  if (const auto content = makeCell_(index, index == chosen_)) cell.addChild(content);
}

void Strip::tableCellTouched(engine::TableView*, engine::TableCell* cell) {
  if (!told_) return;  // there is nothing to choose
  const int index = cell->index();
  if (index == chosen_) return;
  playClickSound();
  if (allowed_ && !allowed_(index)) return;
  chosen_ = index;
  refresh();
  showWhole(index);  // the finger stays on it
  if (told_) told_(index);
}

void Strip::showWhole(int index) {
  const float begin = cellWidth_ * static_cast<float>(index), end = begin + cellWidth_;
  const engine::Point offset = table().offset();
  table().setOffset({std::min(std::max(offset.x, -begin), size().width - end), offset.y});
}

}  // namespace Halvorn
