#include "Classes/Extern/RowList.h"

namespace Halvorn {

engine::Ref<RowList> RowList::over(const engine::Ref<engine::Node>& placeholder, MakeRow makeRow) {
  constexpr float kMeasured = 0;
  return over(placeholder, kMeasured, std::move(makeRow));
}

engine::Ref<RowList> RowList::over(const engine::Ref<engine::Node>& placeholder, float rowHeight, MakeRow makeRow) {
  const auto list = engine::make<RowList>(placeholder->size(), std::move(makeRow), rowHeight);
  list->standOver(placeholder);
  return list;
}

RowList::RowList(engine::Size window, MakeRow makeRow, float rowHeight)
    : makeRow_(std::move(makeRow)), rowHeight_(rowHeight) {
  constexpr int kShadowZ = 1;  // above the table
  setSize(window);
  SetTableViewinfo({.window = window});
  InitTableViewLayer();
  table().creatLight(*this, kShadowZ);
}

void RowList::standOver(const engine::Ref<engine::Node>& placeholder) {
  setPosition(placeholder->boundingBox().origin);
  if (placeholder->parent()) placeholder->parent()->addChild(engine::Ref<engine::Node>(this), placeholder->z());
}

void RowList::setCount(int count) {
  const bool wasEmpty = count_ == 0;
  count_ = count;
  if (rowHeight_ == 0) measureRowHeight();

  if (wasEmpty) {
    table().reloadData();
  } else {
    table().reloadKeepingPlace();
  }
}

// Creates rows until one has a height, because the table needs the height before it creates its cells.
void RowList::measureRowHeight() {
  for (int index = 0; index < count_ && rowHeight_ == 0; ++index) {
    const auto row = makeRow_(index);
    if (row) rowHeight_ = row->size().height;
  }
}

void RowList::scrollTo(int index) {
  const float distance = table().offsetOf(0).y - table().offsetOf(index).y;
  table().setOffset({0, table().minOffset().y + distance});
}

engine::Node* RowList::row(int index) const {
  const engine::TableCell* cell = table().cell(index);
  const bool hasRow = cell && !cell->children().empty();
  return hasRow ? cell->children().front().get() : nullptr;
}

void RowList::UpdateCellAtIndex(engine::TableCell& cell, int index) {
  cell.setName("row" + std::to_string(index));  // tests find rows by these names
  cell.addChild(makeRow_(index));
}

void RowList::tableCellTouched(engine::TableView*, engine::TableCell* cell) {
  if (onTapped_) onTapped_(cell->index());
}

}  // namespace Halvorn
